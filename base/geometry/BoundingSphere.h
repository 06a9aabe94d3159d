#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "base/geometry/ContainmentType.h"
#include "base/geometry/PlaneIntersectionType.h"
#include "base/geometry/Vector3.h"

namespace Varnis::Geometry {

class BoundingFrustum;
struct BoundingBox;
struct Matrix;
struct Plane;
struct Ray;

// Functions with a parameter `result` write their result there.
struct BoundingSphere {
    Vector3 Center;
    float Radius = 0;

    constexpr BoundingSphere() = default;
    constexpr BoundingSphere(const Vector3& center, float radius) : Center(center), Radius(radius) {}

    // Intersects for a point on the surface.
    constexpr ContainmentType Contains(const Vector3& point) const {
        const float distance = Vector3::DistanceSquared(point, Center);
        if (distance > Radius * Radius) return ContainmentType::Disjoint;
        return distance < Radius * Radius ? ContainmentType::Contains : ContainmentType::Intersects;
    }
    ContainmentType Contains(const BoundingSphere& sphere) const noexcept;
    ContainmentType Contains(const BoundingBox& box) const noexcept;
    ContainmentType Contains(const BoundingFrustum& frustum) const noexcept;
    template <class Other>
    constexpr void Contains(const Other& other, ContainmentType& result) const {
        result = Contains(other);
    }

    // True also when the two only touch.
    constexpr bool Intersects(const BoundingSphere& sphere) const {
        const float reach = Radius + sphere.Radius;
        return Vector3::DistanceSquared(sphere.Center, Center) <= reach * reach;
    }
    bool Intersects(const BoundingBox& box) const noexcept;
    PlaneIntersectionType Intersects(const Plane& plane) const noexcept;
    // The distance at which the ray enters, see Ray::Intersects.
    std::optional<float> Intersects(const Ray& ray) const noexcept;
    template <class Other, class Result>
    constexpr void Intersects(const Other& other, Result& result) const {
        result = Intersects(other);
    }

    // The radius grows with the largest scale of the matrix.
    BoundingSphere Transform(const Matrix& matrix) const noexcept;
    void Transform(const Matrix& matrix, BoundingSphere& result) const noexcept {
        result = Transform(matrix);
    }

    static BoundingSphere CreateFromBoundingBox(const BoundingBox& box) noexcept;
    static BoundingSphere CreateFromFrustum(const BoundingFrustum& frustum);
    // Contains every point, but need not be the smallest such sphere. Raises std::invalid_argument when there
    // are no points.
    static BoundingSphere CreateFromPoints(std::span<const Vector3> points);
    // The smallest sphere around both.
    static BoundingSphere CreateMerged(const BoundingSphere& a, const BoundingSphere& b) noexcept;
    static void CreateMerged(const BoundingSphere& a, const BoundingSphere& b,
                             BoundingSphere& result) noexcept {
        result = CreateMerged(a, b);
    }

    // "{{Center:{X:0 Y:0 Z:0} Radius:1}}"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;

    friend constexpr bool operator==(const BoundingSphere&, const BoundingSphere&) = default;
};

}  // namespace Varnis::Geometry
