#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <span>
#include <string>

#include "base/geometry/ContainmentType.h"
#include "base/geometry/Vector2.h"

namespace Varnis::Geometry {

// The rectangle between two opposite corners, its edges included. Nothing enforces Min <= Max.
struct BoundingBox2D {
    Vector2 Min;
    Vector2 Max;

    constexpr BoundingBox2D() = default;
    constexpr BoundingBox2D(const Vector2& min, const Vector2& max) : Min(min), Max(max) {}

    // GetCorners gives each of the four corners twice.
    static constexpr int CornerCount = 8;
    // The largest and the lowest floats: what the bounds of a set of points start from.
    static constexpr Vector2 MaxVector2{std::numeric_limits<float>::max()};
    static constexpr Vector2 MinVector2{std::numeric_limits<float>::lowest()};

    // Intersects for a point on an edge.
    constexpr ContainmentType Contains(const Vector2& point) const {
        if (point.X < Min.X || point.X > Max.X || point.Y < Min.Y || point.Y > Max.Y)
            return ContainmentType::Disjoint;
        const bool isOnEdge = point.X == Min.X || point.X == Max.X || point.Y == Min.Y || point.Y == Max.Y;
        return isOnEdge ? ContainmentType::Intersects : ContainmentType::Contains;
    }
    constexpr ContainmentType Contains(const BoundingBox2D& box) const {
        if (box.Max.X < Min.X || box.Min.X > Max.X || box.Max.Y < Min.Y || box.Min.Y > Max.Y)
            return ContainmentType::Disjoint;
        const bool isInside =
            box.Min.X >= Min.X && box.Max.X <= Max.X && box.Min.Y >= Min.Y && box.Max.Y <= Max.Y;
        return isInside ? ContainmentType::Contains : ContainmentType::Intersects;
    }
    template <class Other>
    constexpr void Contains(const Other& other, ContainmentType& result) const {
        result = Contains(other);
    }

    // True also when the two only touch.
    constexpr bool Intersects(const BoundingBox2D& box) const {
        return Max.X >= box.Min.X && Min.X <= box.Max.X && Max.Y >= box.Min.Y && Min.Y <= box.Max.Y;
    }
    constexpr void Intersects(const BoundingBox2D& box, bool& result) const { result = Intersects(box); }

    // The smallest rectangle around the points. Raises std::invalid_argument when there are none.
    static BoundingBox2D CreateFromPoints(std::span<const Vector2> points);
    static constexpr BoundingBox2D CreateMerged(const BoundingBox2D& a, const BoundingBox2D& b) {
        return {Vector2::Min(a.Min, b.Min), Vector2::Max(a.Max, b.Max)};
    }
    static constexpr void CreateMerged(const BoundingBox2D& a, const BoundingBox2D& b,
                                       BoundingBox2D& result) {
        result = CreateMerged(a, b);
    }

    std::array<Vector2, CornerCount> GetCorners() const noexcept;
    // Fills the first eight elements. Raises std::out_of_range when there are fewer.
    void GetCorners(std::span<Vector2> corners) const;

    // "{{Min:{X:0 Y:0} Max:{X:1 Y:1}}}"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;

    friend constexpr bool operator==(const BoundingBox2D&, const BoundingBox2D&) = default;
};

}  // namespace Varnis::Geometry
