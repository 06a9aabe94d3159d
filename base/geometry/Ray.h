#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "base/geometry/Vector3.h"

namespace Varnis::Geometry {

struct BoundingBox;
struct BoundingSphere;
struct Plane;

// A half line. Distances along it count in lengths of Direction, which nothing normalises.
struct Ray {
    Vector3 Direction;
    Vector3 Position;

    constexpr Ray() = default;
    constexpr Ray(const Vector3& position, const Vector3& direction)
        : Direction(direction), Position(position) {}

    // How far along the ray it meets something, 0 when it begins inside; nothing when it misses.
    std::optional<float> Intersects(const BoundingBox& box) const noexcept;
    std::optional<float> Intersects(const BoundingSphere& sphere) const noexcept;
    std::optional<float> Intersects(const Plane& plane) const noexcept;
    template <class Other, class Result>
    constexpr void Intersects(const Other& other, Result& result) const {
        result = Intersects(other);
    }

    // Which part of the ray's whole line lies in a box. Neither distance is there when the direction is too
    // short to leave it.
    struct Part {
        std::optional<float> Enters;
        std::optional<float> Leaves;
    };
    // Nothing when the line misses it.
    std::optional<Part> PartIn(const BoundingBox& box) const noexcept;

    // "{{Position:{X:0 Y:0 Z:0} Direction:{X:0 Y:0 Z:1}}}"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;

    friend constexpr bool operator==(const Ray&, const Ray&) = default;
};

}  // namespace Varnis::Geometry
