#pragma once

#include "platform/lockstep/entities/EntityRef.h"
#include "platform/lockstep/numbers/FixedVector3.h"

namespace Lockstep {

// What a collider touches: an entity, or one of the map's static colliders.
struct Hit3D {
    FixedVector3 Point;
    FixedVector3 Normal;
    Fixed Penetration;
    EntityRef Entity;             // none for a static collider
    std::int32_t StaticCollider;  // negative for an entity
    std::int16_t IsTrigger;       // 1 or 0
    std::int16_t Unused;

    constexpr bool IsStatic() const noexcept { return StaticCollider >= 0; }
};

// Two colliders that collide, as `Entity` sees it.
struct Collision3D {
    EntityRef Entity;
    EntityRef Other;              // none for a static collider
    std::int32_t StaticCollider;  // negative for an entity
    std::int32_t Unused;
    FixedVector3 Normal;  // from the other one
    FixedVector3 FirstPoint;
    FixedVector3 AveragePoint;

    constexpr bool IsStatic() const noexcept { return StaticCollider >= 0; }
};

// A body in a trigger.
struct Trigger3D {
    EntityRef Entity;             // the body
    EntityRef Trigger;            // none for a static collider
    std::int32_t StaticCollider;  // negative for an entity
    std::int32_t Unused;

    constexpr bool IsStatic() const noexcept { return StaticCollider >= 0; }
};

enum class ShapeKind3D : std::int32_t { None, Sphere, Box, Capsule };

struct Shape3D {
    ShapeKind3D Kind;
    std::int32_t Unused;
    FixedVector3 Offset;
    FixedVector3 HalfExtents;  // of a box
    Fixed Radius;              // of a sphere or a capsule
    Fixed Height;              // of a capsule, round ends included
};

}  // namespace Lockstep
