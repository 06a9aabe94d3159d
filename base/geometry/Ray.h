#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "base/geometry/Vector3.h"

namespace Varnis::Geometry {

struct BoundingBox;
struct BoundingSphere;
struct Plane;

// A half line. Distances along it are in lengths of Direction, which can be of any length. Only the test with
// a sphere needs a Direction of length 1.
struct Ray {
    Vector3 Direction;
    Vector3 Position;

    constexpr Ray() = default;
    constexpr Ray(const Vector3& position, const Vector3& direction)
        : Direction(direction), Position(position) {}

    // How far along the ray it meets something: 0 when the ray begins inside, nothing when it misses.
    std::optional<float> Intersects(const BoundingBox& box) const noexcept;
    std::optional<float> Intersects(const BoundingSphere& sphere) const noexcept;
    std::optional<float> Intersects(const Plane& plane) const noexcept;
    template <class Other, class Result>
    constexpr void Intersects(const Other& other, Result& result) const {
        result = Intersects(other);
    }

    // The part of the ray's endless line that lies in a box. Both distances are missing when the direction is
    // too short to leave the box.
    struct Part {
        std::optional<float> Enters;
        std::optional<float> Leaves;
    };
    // Nothing when the line misses the box.
    std::optional<Part> PartIn(const BoundingBox& box) const noexcept;

    // "{{Position:{X:0 Y:0 Z:0} Direction:{X:0 Y:0 Z:1}}}"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;

    friend constexpr bool operator==(const Ray&, const Ray&) = default;
};

}  // namespace Varnis::Geometry
