#pragma once

#include <array>
#include <optional>

#include "base/geometry/BoundingBox.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

// A box that is larger by a radius on all sides, with round edges. If Half is 0 it is a ball; if only one of
// its parts is not 0, a capsule.
struct Solid {
    Vector3 Centre;
    std::array<Vector3, 3> Axes = {Space::Right, Space::Up, Space::Forward};  // of length 1
    std::array<float, 3> Half{};
    float Radius = 0;

    Varnis::Geometry::BoundingBox Around() const;
    // The nearest point to `point` in the box, without its radius.
    Vector3 Nearest(const Vector3& point) const;
    // How far the solid reaches from its centre along an axis.
    float ReachAlong(const Vector3& axis) const;
};

// The shortest way that moves `moved` out of `other`; null when they do not overlap.
std::optional<Vector3> WayOut(const Solid& moved, const Solid& other);

}  // namespace Engine
