#pragma once

#include <algorithm>
#include <cmath>

#include "tools/art/solids/Solids.h"

namespace Art {

// The distance from one point to the surface of several solids, which are added in their order. Where two
// surfaces are near each other, the seam is filled, or the edge of a cut rounded.
class Weld {
public:
    explicit Weld(float width) : width_(width) {}

    void Add(const Solid& solid, const Vector3& point) {
        const float other = solid.IsCut ? -solid.Distance(point) : solid.Distance(point);
        const float seam = std::max(width_ - std::abs(distance_ - other), 0.0f);
        const float round = seam * seam / (4 * width_);
        distance_ = solid.IsCut ? std::max(distance_, other) + round : std::min(distance_, other) - round;
    }
    float Distance() const noexcept { return distance_; }

private:
    float width_;
    float distance_ = 1e3f;
};

}  // namespace Art
