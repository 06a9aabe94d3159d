#pragma once

#include <cstdint>
#include <string>

#include "base/geometry/PlaneIntersectionType.h"
#include "base/geometry/Vector3.h"
#include "base/geometry/Vector4.h"

namespace Varnis::Geometry {

class BoundingFrustum;
struct BoundingBox;
struct BoundingSphere;
struct Matrix;
struct Quaternion;

// The points p with Normal * p + D = 0. The front is where this sum is above 0. Only Normalize and the
// constructor from three points give the normal a length of 1.
struct Plane {
    Vector3 Normal;
    float D = 0;

    constexpr Plane() = default;
    constexpr Plane(const Vector3& normal, float d) : Normal(normal), D(d) {}
    constexpr Plane(float a, float b, float c, float d) : Normal(a, b, c), D(d) {}
    explicit constexpr Plane(const Vector4& value) : Normal(value), D(value.W) {}
    // Through three points that stand counter-clockwise when seen from the front.
    Plane(const Vector3& a, const Vector3& b, const Vector3& c)
        : Normal(Vector3::Normalize(Vector3::Cross(b - a, c - a))), D(-Vector3::Dot(Normal, a)) {}

    constexpr float Dot(const Vector4& v) const { return Vector3::Dot(Normal, Vector3(v)) + D * v.W; }
    // How far a point is in front, when the normal has length 1.
    constexpr float DotCoordinate(const Vector3& p) const { return Vector3::Dot(Normal, p) + D; }
    constexpr float DotNormal(const Vector3& v) const { return Vector3::Dot(Normal, v); }
    constexpr void Dot(const Vector4& v, float& result) const { result = Dot(v); }
    constexpr void DotCoordinate(const Vector3& p, float& result) const { result = DotCoordinate(p); }
    constexpr void DotNormal(const Vector3& v, float& result) const { result = DotNormal(v); }

    // The same plane with a normal of length 1. One that has it already stays as it is, bit for bit.
    static Plane Normalize(const Plane& plane) noexcept;
    static void Normalize(const Plane& plane, Plane& result) noexcept { result = Normalize(plane); }
    void Normalize() noexcept { *this = Normalize(*this); }

    static Plane Transform(const Plane& plane, const Matrix& matrix) noexcept;
    static Plane Transform(const Plane& plane, const Quaternion& rotation) noexcept;
    template <class By>
    static void Transform(const Plane& plane, const By& by, Plane& result) noexcept {
        result = Transform(plane, by);
    }

    // The side on which something lies.
    constexpr PlaneIntersectionType Intersects(const Vector3& point) const {
        const float side = DotCoordinate(point);
        return side > 0   ? PlaneIntersectionType::Front
               : side < 0 ? PlaneIntersectionType::Back
                          : PlaneIntersectionType::Intersecting;
    }
    PlaneIntersectionType Intersects(const BoundingBox& box) const noexcept;
    PlaneIntersectionType Intersects(const BoundingSphere& sphere) const noexcept;
    PlaneIntersectionType Intersects(const BoundingFrustum& frustum) const noexcept;
    template <class Other, class Result>
    constexpr void Intersects(const Other& other, Result& result) const {
        result = Intersects(other);
    }

    // "{Normal:{X:0 Y:1 Z:0} D:2}"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;

    friend constexpr bool operator==(const Plane&, const Plane&) = default;
};

}  // namespace Varnis::Geometry
