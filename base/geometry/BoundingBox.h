#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <string>

#include "base/geometry/ContainmentType.h"
#include "base/geometry/Location3D.h"
#include "base/geometry/PlaneIntersectionType.h"
#include "base/geometry/Size3D.h"
#include "base/geometry/Vector3.h"

namespace Varnis::Geometry {

class BoundingFrustum;
struct BoundingSphere;
struct Plane;
struct Ray;

// The box between two opposite corners, its faces included. Nothing enforces Min <= Max. Functions with a
// parameter `result` write their result there.
struct BoundingBox {
    Vector3 Min;
    Vector3 Max;

    constexpr BoundingBox() = default;
    constexpr BoundingBox(const Vector3& min, const Vector3& max) : Min(min), Max(max) {}
    constexpr BoundingBox(float minX, float minY, float minZ, float maxX, float maxY, float maxZ)
        : Min(minX, minY, minZ), Max(maxX, maxY, maxZ) {}
    constexpr BoundingBox(const Location3D& location, const Size3D& size)
        : Min(location), Max(Location3D(location.X + size.X, location.Y + size.Y, location.Z + size.Z)) {}

    static constexpr int CornerCount = 8;
    // The largest and the lowest floats: what the bounds of a set of points start from.
    static constexpr Vector3 MaxVector3{std::numeric_limits<float>::max()};
    static constexpr Vector3 MinVector3{std::numeric_limits<float>::lowest()};

    constexpr Vector3 Size() const { return Max - Min; }

    // Intersects for a point on a face.
    constexpr ContainmentType Contains(const Vector3& point) const {
        if (point.X < Min.X || point.X > Max.X || point.Y < Min.Y || point.Y > Max.Y || point.Z < Min.Z ||
            point.Z > Max.Z)
            return ContainmentType::Disjoint;
        const bool isOnFace = point.X == Min.X || point.X == Max.X || point.Y == Min.Y || point.Y == Max.Y ||
                              point.Z == Min.Z || point.Z == Max.Z;
        return isOnFace ? ContainmentType::Intersects : ContainmentType::Contains;
    }
    ContainmentType Contains(const BoundingBox& box) const noexcept;
    ContainmentType Contains(const BoundingSphere& sphere) const noexcept;
    ContainmentType Contains(const BoundingFrustum& frustum) const noexcept;
    template <class Other>
    constexpr void Contains(const Other& other, ContainmentType& result) const {
        result = Contains(other);
    }

    // True also when the two only touch.
    constexpr bool Intersects(const BoundingBox& box) const {
        return Max.X >= box.Min.X && Min.X <= box.Max.X && Max.Y >= box.Min.Y && Min.Y <= box.Max.Y &&
               Max.Z >= box.Min.Z && Min.Z <= box.Max.Z;
    }
    bool Intersects(const BoundingSphere& sphere) const noexcept;
    bool Intersects(const BoundingFrustum& frustum) const noexcept;
    PlaneIntersectionType Intersects(const Plane& plane) const noexcept;
    // The distance at which the ray enters, see Ray::Intersects.
    std::optional<float> Intersects(const Ray& ray) const noexcept;
    template <class Other, class Result>
    constexpr void Intersects(const Other& other, Result& result) const {
        result = Intersects(other);
    }

    // The smallest box around the points. Raises std::invalid_argument when there are none.
    static BoundingBox CreateFromPoints(std::span<const Vector3> points);
    static BoundingBox CreateFromSphere(const BoundingSphere& sphere) noexcept;
    static constexpr BoundingBox CreateMerged(const BoundingBox& a, const BoundingBox& b) {
        return {Vector3::Min(a.Min, b.Min), Vector3::Max(a.Max, b.Max)};
    }
    static constexpr void CreateMerged(const BoundingBox& a, const BoundingBox& b, BoundingBox& result) {
        result = CreateMerged(a, b);
    }
    // A cube that reaches from the lowest of the box's coordinates to the highest, on every axis.
    static BoundingBox ExpandCube(const BoundingBox& box) noexcept;

    // First the corners with the highest Z: left top, right top, right bottom, left bottom. Then those with
    // the lowest.
    std::array<Vector3, CornerCount> GetCorners() const noexcept;
    // Fills the first eight elements. Raises std::out_of_range when there are fewer.
    void GetCorners(std::span<Vector3> corners) const;

    // "{{Min:{X:0 Y:0 Z:0} Max:{X:1 Y:1 Z:1}}}"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;

    friend constexpr bool operator==(const BoundingBox&, const BoundingBox&) = default;

    template <class Archive>
    void io(Archive& archive) {
        archive.Body(Min);
        archive.Body(Max);
    }
};

}  // namespace Varnis::Geometry
