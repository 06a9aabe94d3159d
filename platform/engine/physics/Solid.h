#pragma once

#include <array>
#include <optional>

#include "base/geometry/BoundingBox.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

// A box that was grown by a radius. Without a size it is a ball, and with one side only a capsule.
struct Solid {
    Vector3 Centre;
    std::array<Vector3, 3> Axes = {Space::Right, Space::Up, Space::Forward};  // of length 1
    std::array<float, 3> Half{};
    float Radius = 0;

    Varnis::Geometry::BoundingBox Around() const;
    // The point of the box, without its radius, that is nearest to another.
    Vector3 Nearest(const Vector3& point) const;
    // How far it reaches from its centre along an axis.
    float ReachAlong(const Vector3& axis) const;
};

// The shortest way that takes `moved` out of `other`; nothing when they are not in each other.
std::optional<Vector3> WayOut(const Solid& moved, const Solid& other);

}  // namespace Engine
