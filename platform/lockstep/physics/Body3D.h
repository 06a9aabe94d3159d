#pragma once

#include "platform/lockstep/numbers/Bool32.h"
#include "platform/lockstep/numbers/FixedVector3.h"

namespace Lockstep {

// Lets the physics move an entity that has a Transform3D and a Collider3D. Rules may change all fields at any
// time. For a force that acts beside the centre, see Physics3D::AddForceAt.
struct Body3D {
    FixedVector3 Velocity;         // metres in a second
    FixedVector3 AngularVelocity;  // radians in a second, about each axis of the world
    // The sums of what was added since the last tick. The next tick uses them up, also when the physics is
    // off.
    FixedVector3 Force;
    FixedVector3 Torque;
    Fixed InverseMass;  // 0 for a body that nothing moves
    Fixed GravityScale;
    Fixed LinearDamping;   // the share of its speed that a body loses in a second
    Fixed AngularDamping;  // the same for its turning
    Fixed Friction;
    Fixed Restitution;   // the share of its speed that is left after a bounce
    Bool32 IsActive;     // if not, the entity only has its collider
    Bool32 IsKinematic;  // rules alone move it, through its transform: it pushes, and nothing pushes it
    Bool32 LocksRotation;
    std::int32_t Unused;

    // 0 for a body that nothing moves.
    constexpr Fixed Mass() const noexcept {
        return InverseMass.Raw < 1 ? Fixed::Zero : Fixed::FromRaw((std::int64_t{1} << 32) / InverseMass.Raw);
    }
    // The force acts at the body's centre.
    constexpr void AddForce(const FixedVector3& force) noexcept { Force += force; }
    constexpr void ClearForce() noexcept { Force = FixedVector3::Zero; }
    constexpr void ClearTorque() noexcept { Torque = FixedVector3::Zero; }
    constexpr bool IsDynamic() const noexcept { return IsActive && !IsKinematic && InverseMass.Raw > 0; }
};

}  // namespace Lockstep
