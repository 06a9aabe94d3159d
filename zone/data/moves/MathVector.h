#pragma once

#include "base/geometry/VectorHelper.h"
#include "zone/data/moves/Vectors.h"

// Measures and moves shared places (see Vectors.h). VectorHelper does the same for plain values, and has more
// functions. Angles are in radians, from +X towards +Y.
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
// Moves towards (dx, dy) and returns whether the place was reached, see VectorHelper::MoveTo.
inline bool moveTo(IVector2& v, float dx, float dy, float distance, float angle_offset = 0) {
    Geometry::Vector2 place = v.ToGeometry2();
    const bool isThere = VectorHelper::MoveTo(place, dx, dy, distance, angle_offset);
    v.FromGeometry2(place);
    return isThere;
}

// Moves `obj` by `distance` and pushes away all objects that are then nearer to it than reach(obj, other).
// These push others in turn, at `depth` + 1, until `max_depth` is reached.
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

// The same for round objects, which push those that they overlap.
template <class Objects, class T>
void moveImpact(const Objects& objects, T& obj, float angle, float distance, int depth, int max_depth) {
    pushAway(objects, obj, angle, distance, depth, max_depth,
             [](const IRoundObject& a, const IRoundObject& b) { return a.RadiusSize() + b.RadiusSize(); });
}

}  // namespace Orbel::Data::Helper::MathVector
