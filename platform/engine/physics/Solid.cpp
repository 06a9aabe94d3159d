#include "platform/engine/physics/Solid.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine {

namespace {

// The way between the nearest points of two boxes, without their radii. Each step brings the points nearer to
// each other.
Vector3 BetweenBoxes(const Solid& a, const Solid& b) {
    constexpr int steps = 20;
    Vector3 onA = a.Nearest(b.Centre), onB = b.Nearest(onA);
    for (int i = 0; i < steps; ++i) {
        const Vector3 better = a.Nearest(onB);
        if (Vector3::DistanceSquared(better, onA) < 1e-10f) break;
        onA = better;
        onB = b.Nearest(onA);
    }
    return onA - onB;
}

}  // namespace

Varnis::Geometry::BoundingBox Solid::Around() const {
    const Vector3 reach{ReachAlong(Space::Right), ReachAlong(Space::Up), ReachAlong(Space::Forward)};
    return {Centre - reach, Centre + reach};
}

Vector3 Solid::Nearest(const Vector3& point) const {
    Vector3 nearest = Centre;
    for (std::size_t i = 0; i < 3; ++i)
        nearest = nearest + Axes[i] * std::clamp(Vector3::Dot(point - Centre, Axes[i]), -Half[i], Half[i]);
    return nearest;
}

float Solid::ReachAlong(const Vector3& axis) const {
    float reach = Radius;
    for (std::size_t i = 0; i < 3; ++i) reach += std::abs(Vector3::Dot(axis, Axes[i])) * Half[i];
    return reach;
}

// Two boxes are separate if they are so along the axis of a side, or along an axis across an edge of each.
// Round edges may still be separate when the boxes are not, which only their nearest points tell.
std::optional<Vector3> WayOut(const Solid& moved, const Solid& other) {
    const Vector3 between = moved.Centre - other.Centre;
    const float radii = moved.Radius + other.Radius;
    float depth = std::numeric_limits<float>::max();
    Vector3 way = Space::Up;
    const auto isApartAlong = [&](Vector3 axis) {
        const float length = axis.Length();
        if (length < 1e-3f) return false;
        axis = axis / length;
        const float distance = Vector3::Dot(between, axis);
        const float shared = moved.ReachAlong(axis) + other.ReachAlong(axis) - std::abs(distance);
        if (shared < depth) {
            depth = shared;
            way = distance < 0 ? -axis : axis;
        }
        return shared <= 0;
    };
    for (const Vector3& axis : other.Axes)
        if (isApartAlong(axis)) return {};
    for (const Vector3& axis : moved.Axes)
        if (isApartAlong(axis)) return {};
    for (const Vector3& a : moved.Axes)
        for (const Vector3& b : other.Axes)
            if (isApartAlong(Vector3::Cross(a, b))) return {};
    if (radii <= 0 || depth > radii) return way * depth;

    const Vector3 gap = BetweenBoxes(moved, other);
    const float distance = gap.Length();
    if (distance < 1e-4f) return way * depth;
    if (distance >= radii) return {};
    return gap * ((radii - distance) / distance);
}

}  // namespace Engine
