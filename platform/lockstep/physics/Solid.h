#pragma once

#include <optional>

#include "platform/lockstep/numbers/Transform3D.h"
#include "platform/lockstep/physics/BoundsTree.h"
#include "platform/lockstep/physics/Contacts3D.h"
#include "platform/lockstep/physics/Directions.h"

namespace Lockstep {

// A shape in the world. All kinds are boxes with a round skin: a box has no skin, a sphere nothing else, and
// a capsule is a line along its second axis with one.
struct Solid {
    FixedVector3 Centre;
    FixedVector3 Half;  // of the box, along its axes
    Fixed Radius;       // of the skin
    std::array<Direction, 3> Axes{};
    Bounds Around;
    ShapeKind3D Kind = ShapeKind3D::None;  // None for what is outside of the world

    // Frames and maps can hold any numbers, so all of them are allowed.
    static Solid Make(const Shape3D& shape, const Transform3D& pose) noexcept;

    bool Exists() const noexcept { return Kind != ShapeKind3D::None; }
    bool IsBox() const noexcept { return Kind == ShapeKind3D::Box; }
    // From the middle to the nearest point of the surface.
    Fixed Size() const noexcept;
    // How far from its middle the mass lies, the same in all directions.
    Fixed Gyration() const noexcept;
    FixedVector3 ToLocal(const FixedVector3& point) const noexcept {
        const FixedVector3 offset = point - Centre;
        return {Along(offset, Axes[0]), Along(offset, Axes[1]), Along(offset, Axes[2])};
    }
    FixedVector3 ToWorld(const FixedVector3& local) const noexcept {
        return Centre + Times(Axes[0], local.X) + Times(Axes[1], local.Y) + Times(Axes[2], local.Z);
    }
    // Returns whether the middle is still in the world.
    bool Move(const FixedVector3& by) noexcept;

private:
    void Enclose() noexcept;
};

bool IsInWorld(const FixedVector3& point) noexcept;

// The axes of a rotation. A rotation of zeros turns nothing.
std::array<Direction, 3> AxesOf(const FixedQuaternion& rotation) noexcept;

struct LineHit {
    Fixed Distance;
    Direction Normal;
};

// Where a line enters the solid, if it begins outside and is long enough.
std::optional<LineHit> FindLineHit(const Solid& solid, const FixedVector3& from, const Direction& direction,
                                   Fixed length) noexcept;

}  // namespace Lockstep
