#pragma once

#include "platform/lockstep/numbers/Transform3D.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

namespace Simulation::CustomUtilities {

using Lockstep::Fixed;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector3;

// Different numbers below `listCount`, in the order in which they were drawn; all of them when more are
// wanted than there are. The list is the caller's to free.
Lockstep::ListHandle<std::int32_t> GetNoRepeatRandomInList(Frame& frame, std::int32_t randomCount,
                                                           std::int32_t listCount);

// The axis in the world, for an entity with this transform.
FixedVector3 GetItemAxis(const Lockstep::Transform3D& transform, const ItemAxis& axis) noexcept;

// Moves something around a centre, by an angle in degrees. With `rotSelf` it also turns itself, as if it were
// fixed to the centre.
void RotateAround(Lockstep::Transform3D& transform, const FixedVector3& centre, const FixedVector3& axis,
                  Fixed angle, bool rotSelf) noexcept;
FixedVector3 RotateAround(FixedVector3& position, const FixedVector3& centre, const FixedVector3& axis,
                          Fixed angle) noexcept;

// The upward axis of a rotation. Cheaper than to turn a vector.
FixedVector3 TransformUp(const FixedQuaternion& rotation) noexcept;

// The part of `vector` that lies across `component`.
FixedVector3 RemoveComponent(const FixedVector3& vector, const FixedVector3& component) noexcept;

// `a` and `b` can come in any order.
template <class T>
constexpr bool isBetween(T target, T a, T b, bool inclusive) noexcept {
    return (a < target && target < b) || (b < target && target < a) ||
           (inclusive && (target == a || target == b));
}

template <class T>
constexpr void SetMax(T& value, const T& max) noexcept {
    if (max < value) value = max;
}
template <class T>
constexpr void SetMin(T& value, const T& min) noexcept {
    if (value < min) value = min;
}
template <class T>
constexpr void SetRange(T& value, const T& min, const T& max) noexcept {
    SetMin(value, min);
    SetMax(value, max);
}
template <class T>
constexpr void SetNegative(T& value) noexcept {
    SetMax(value, T{});
}
template <class T>
constexpr void SetPositive(T& value) noexcept {
    SetMin(value, T{});
}

}  // namespace Simulation::CustomUtilities
