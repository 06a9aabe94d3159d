#pragma once

#include <map>
#include <string>
#include <string_view>

#include "tools/art/figures/Figures.h"
#include "tools/art/figures/Moves.h"
#include "tools/pictures/Studio.h"

namespace Pictures {

// Puts figures into a picture, on floors of one colour.
class Cast {
public:
    explicit Cast(Studio& studio);

    const Art::Palette& Palette() const noexcept { return palette_; }
    const Art::Wardrobe& Wardrobe() const noexcept { return wardrobe_; }

    const Art::Moves& Moves() const noexcept { return moves_; }

    void AddFloor(std::string_view colour, const Vector3& place = {});
    // Adds a figure that looks along Z, turned by `degrees`. Outfits with the same name must be equal.
    Engine::GameObject& Add(const Art::Wardrobe::Outfit& outfit, const Vector3& place, float degrees,
                            Art::Detail detail = Art::Detail::High);
    Engine::GameObject& Add(std::string_view outfit, const Vector3& place, float degrees);

private:
    Studio& studio_;
    const Art::Palette palette_;
    const Art::Wardrobe wardrobe_;
    const Art::Moves moves_;
    std::map<std::pair<std::string, Art::Detail>, Engine::Handle<Engine::GameObject>> figures_;
};

}  // namespace Pictures
