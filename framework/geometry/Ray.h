#pragma once

#include "framework/geometry/Vector3.h"

namespace Varnis::Geometry {

// A half line. Distances along it count in lengths of Direction, which nothing normalises.
struct Ray {
    Vector3 Direction;
    Vector3 Position;

    constexpr Ray() = default;
    constexpr Ray(const Vector3& position, const Vector3& direction)
        : Direction(direction), Position(position) {}

    friend constexpr bool operator==(const Ray&, const Ray&) = default;
};

}  // namespace Varnis::Geometry
