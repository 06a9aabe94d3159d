#pragma once

#include <string_view>
#include <vector>

#include "tools/pictures/Cast.h"

namespace Pictures {

// A figure in a row.
struct Actor {
    const Art::Wardrobe::Outfit* Outfit = nullptr;
    float X = 0;
    float Degrees = 180;                            // 180 looks at the viewer
    std::string_view State{};                       // empty for standing
    float Time = 0.5f;                              // a share of the length of the state
    float Speed = 0;                                // the walking speed
    const Art::Moves::Controller* Moves = nullptr;  // null for the moves of battles
};

// Figures side by side on a ground of one colour, seen from so far away that all have the same size.
struct Row {
    Engine::Vector4 Part;  // the part of the picture: left, bottom, width and height, as shares 0..1
    std::string_view Ground;
    float Width;          // the visible width, in metres
    float Height = 1;     // the height of its middle, in metres
    float Slope = 0.16f;  // how far the camera looks down: metres of height for each metre of distance
    Art::Detail Detail = Art::Detail::High;
    std::vector<Actor> Actors;
};

// A picture of rows.
class CastSheet {
public:
    explicit CastSheet(Studio& studio) : studio_(studio), cast_(studio) { studio.Camera().SetEnabled(false); }

    const Art::Wardrobe& Wardrobe() const noexcept { return cast_.Wardrobe(); }
    const Art::Moves& Moves() const noexcept { return cast_.Moves(); }
    const std::vector<Art::Wardrobe::Outfit>& Outfits() const noexcept { return Wardrobe().Outfits(); }
    void Add(const Row& row);

private:
    void Add(const Actor& actor, Art::Detail detail, const Vector3& middle);

    Studio& studio_;
    Cast cast_;
    int rows_ = 0;
};

}  // namespace Pictures
