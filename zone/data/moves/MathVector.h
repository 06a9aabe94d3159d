#pragma once

#include "base/geometry/VectorHelper.h"
#include "zone/data/moves/Vectors.h"

// Measures and moves shared places, as VectorHelper does with values; what is missing here is there. Angles
// are in radians, from +X towards +Y.
namespace Orbel::Data::Helper::MathVector {

namespace VectorHelper = Geometry::VectorHelper;

inline bool IsNullOrNaN(const Ref<Vector3>& v) {
    return v == nullptr || v->IsNaN();
}

inline float getDistance(const IVector2& a, const IVector2& b) {
    return VectorHelper::GetDistance(a.ToGeometry2(), b.ToGeometry2());
}
// The direction from the first place to the second.
inline float getDegree(const IVector2& a, const IVector2& b) {
    return VectorHelper::GetDegree(a.ToGeometry2(), b.ToGeometry2());
}

inline void move(IVector2& v, float dx, float dy) {
    v.FromGeometry2(v.ToGeometry2() + Geometry::Vector2(dx, dy));
}
inline void movePolar(IVector2& v, float angle, float distance) {
    v.FromGeometry2(VectorHelper::vectorAdd(v.ToGeometry2(), angle, distance));
}
// Whether it is there: when both coordinates were nearer than `distance`.
inline bool moveTo(IVector2& v, float dx, float dy, float distance, float angle_offset = 0) {
    Geometry::Vector2 place = v.ToGeometry2();
    const bool isThere = VectorHelper::MoveTo(place, dx, dy, distance, angle_offset);
    v.FromGeometry2(place);
    return isThere;
}

// Moves one of the objects by a distance, and pushes away those that then are nearer than reach(it, other).
// They push others in turn, down to `max_depth`; the first one is at `depth`.
template <class Objects, class T, class Reach>
void pushAway(const Objects& objects, T& obj, float angle, float distance, int depth, int max_depth,
              const Reach& reach) {
    movePolar(obj, angle, distance);
    if (depth >= max_depth) return;
    for (const auto& other : objects) {
        if (&*other == &obj) continue;
        const float gap = getDistance(*other, obj) - reach(obj, *other);
        if (gap < 0) pushAway(objects, *other, getDegree(obj, *other), -gap, depth + 1, max_depth, reach);
    }
}

// The same for round objects, which push what they overlap.
template <class Objects, class T>
void moveImpact(const Objects& objects, T& obj, float angle, float distance, int depth, int max_depth) {
    pushAway(objects, obj, angle, distance, depth, max_depth,
             [](const IRoundObject& a, const IRoundObject& b) { return a.RadiusSize() + b.RadiusSize(); });
}

}  // namespace Orbel::Data::Helper::MathVector
