/*
 * Combines a position with a rotation and converts points between the entity's own space and the
 * world.
 */
#pragma once

#include "platform/lockstep/numbers/FixedQuaternion.h"

namespace Lockstep {

// Where something stands and how it is turned.
struct Transform3D {
    FixedVector3 Position;
    FixedQuaternion Rotation = FixedQuaternion::Identity;

    constexpr FixedVector3 Right() const noexcept { return Rotation * FixedVector3::Right; }
    constexpr FixedVector3 Up() const noexcept { return Rotation * FixedVector3::Up; }
    constexpr FixedVector3 Forward() const noexcept { return Rotation * FixedVector3::Forward; }

    // Turns first and moves afterwards; ToLocal undoes both in the opposite order. Without a turn,
    // a Position of (10, 0, 0) takes the local point (0, 0, 2) to (10, 0, 2).
    constexpr FixedVector3 ToWorld(const FixedVector3& local) const noexcept {
        return Position + Rotation * local;
    }
    constexpr FixedVector3 ToLocal(const FixedVector3& world) const noexcept {
        return Rotation.Inverse() * (world - Position);
    }

    // ColliderIndex compares poses with this to see whether a collider has moved.
    friend constexpr bool operator==(const Transform3D&, const Transform3D&) noexcept = default;
};

}  // namespace Lockstep
