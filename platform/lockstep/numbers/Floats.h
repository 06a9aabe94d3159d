#pragma once

#include "base/geometry/Quaternion.h"
#include "base/geometry/Vector3.h"
#include "platform/lockstep/numbers/FixedQuaternion.h"

namespace Lockstep {

// Converts the numbers of the simulation for the view, and back. Floats differ from machine to machine, so no
// rule calls these.
inline Varnis::Geometry::Vector3 ToVector(const FixedVector3& vector) noexcept {
    return {vector.X.ToFloat(), vector.Y.ToFloat(), vector.Z.ToFloat()};
}

inline Varnis::Geometry::Quaternion ToQuaternion(const FixedQuaternion& turn) noexcept {
    return Varnis::Geometry::Quaternion::Normalize(
        {turn.X.ToFloat(), turn.Y.ToFloat(), turn.Z.ToFloat(), turn.W.ToFloat()});
}

inline FixedVector3 ToFixed(const Varnis::Geometry::Vector3& vector) noexcept {
    return {Fixed::FromFloat(vector.X), Fixed::FromFloat(vector.Y), Fixed::FromFloat(vector.Z)};
}

}  // namespace Lockstep
