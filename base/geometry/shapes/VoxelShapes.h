#pragma once

#include <array>

#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"

// Upright bodies on a terrain whose height is Z: each is a flat shape in X and Y that reaches from its base
// up by Height. They meet where both the heights and the flat shapes do; touching counts.
namespace Varnis::Geometry {

struct VoxelFan;
struct VoxelStripe;
struct VoxelRectStripe;

// The body of units and things, which all other shapes are tested against.
struct VoxelCylinder {
    // The centre of the base.
    Vector3 Center;
    float Radius = 0;
    float Height = 0;

    constexpr VoxelCylinder() = default;
    constexpr VoxelCylinder(const Vector3& center, float radius, float height)
        : Center(center), Radius(radius), Height(height) {}
    constexpr VoxelCylinder(float x, float y, float z, float radius, float height)
        : VoxelCylinder({x, y, z}, radius, height) {}

    bool Intersects(const Vector3& point) const noexcept;
    bool Intersects(const VoxelCylinder& other) const noexcept;
    // The direction to the centre of the cylinder decides: a cylinder that only reaches over an edge of the
    // fan does not meet it.
    bool Intersects(const VoxelFan& fan) const noexcept;
    bool Intersects(const VoxelStripe& stripe) const noexcept;
    bool Intersects(const VoxelRectStripe& stripe) const noexcept;

    friend constexpr bool operator==(const VoxelCylinder&, const VoxelCylinder&) = default;
};

// A piece of a cylinder, from StartAngle on towards +Y up to EndAngle.
struct VoxelFan {
    Vector3 Center;
    float Radius = 0;
    float Height = 0;
    float StartAngle = 0;
    float EndAngle = 0;

    constexpr VoxelFan() = default;
    constexpr VoxelFan(const Vector3& center, float radius, float height, float startAngle, float stopAngle)
        : Center(center), Radius(radius), Height(height), StartAngle(startAngle), EndAngle(stopAngle) {}

    bool Intersects(const Vector3& point) const noexcept;
    bool Intersects(const VoxelCylinder& cylinder) const noexcept;

    friend constexpr bool operator==(const VoxelFan&, const VoxelFan&) = default;
};

// A wall with round ends.
struct VoxelStripe {
    // The ends of the wall's centre line.
    Vector2 LineP;
    Vector2 LineQ;
    // Half of the wall's thickness.
    float LineRaidus = 0;
    // The height of the wall's base.
    float Z = 0;
    float Height = 0;

    // `wide` is the thickness, `distance` the length. InitFromCenter puts the wall around the centre,
    // InitFromRay begins it there.
    static VoxelStripe InitFromCenter(const Vector3& center, float direction, float wide, float distance,
                                      float height) noexcept;
    static VoxelStripe InitFromRay(const Vector3& center, float direction, float wide, float distance,
                                   float height) noexcept;
    // The wall stands across the direction: here `wide` is the length and `distance` the thickness.
    static VoxelStripe InitFromWideCenter(const Vector3& center, float direction, float wide, float distance,
                                          float height) noexcept;
    static VoxelStripe InitFromPoint(const Vector3& lineP, const Vector2& lineQ, float lineRadius,
                                     float height) noexcept;

    bool Intersects(const VoxelCylinder& cylinder) const noexcept;
};

// A wall with flat ends.
struct VoxelRectStripe {
    Vector2 LineP;
    Vector2 LineQ;
    float LineRaidus = 0;
    float Z = 0;
    float Height = 0;
    // The corners of the base, in order around it.
    std::array<Vector2, 4> Polygon;

    static VoxelRectStripe InitFromCenter(const Vector3& center, float direction, float wide, float distance,
                                          float height) noexcept;
    static VoxelRectStripe InitFromRay(const Vector3& center, float direction, float wide, float distance,
                                       float height) noexcept;

    bool Intersects(const VoxelCylinder& cylinder) const noexcept;
};

}  // namespace Varnis::Geometry
