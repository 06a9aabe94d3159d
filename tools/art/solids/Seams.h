#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "tools/art/solids/Surface.h"

namespace Art {

// The skins around another skin, which sticks in them.
class Neighbours {
public:
    void Add(const Skin& skin) { all_.push_back({&skin, skin.Around()}); }

    // The distance from a point to the nearest skin, less than 0 inside, and at most `reach`.
    float Distance(const Vector3& point, float reach) const;
    // How the distance grows, which leads away from the skins.
    Vector3 Slope(const Vector3& point, float reach) const;
    // Whether a point that follows `bone` always stays hidden, however the figure bends.
    bool Hide(const Vector3& point, std::uint8_t bone) const;

private:
    struct One {
        const Art::Skin* Skin;
        BoundingBox Around;
    };
    std::vector<One> all_;
};

// A vertex of a net while it is made.
struct Knot {
    const Art::Surface* Surface;
    Vector3 Place;
    float Height = 0;  // above the neighbours: less than 0 is hidden, exactly 0 on a seam
};
using Square = std::array<std::uint32_t, 4>;

// Where a skin dives under another one, the edge of its paint shows. Two nets that simply cross each other
// would make that edge jagged, above all at a flat angle. So the knots beside the edge are moved onto it, and
// no square reaches across.
void DrawSeams(std::vector<Knot>& knots, std::span<const Square> squares, const Neighbours& neighbours,
               float cell);

}  // namespace Art
