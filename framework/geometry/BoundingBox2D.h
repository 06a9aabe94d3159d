#pragma once

#include <limits>

#include "framework/geometry/Vector2.h"

namespace Varnis::Geometry {

// The rectangle between two opposite corners, its edges included. Nothing enforces Min <= Max.
struct BoundingBox2D {
    Vector2 Min;
    Vector2 Max;

    constexpr BoundingBox2D() = default;
    constexpr BoundingBox2D(const Vector2& min, const Vector2& max) : Min(min), Max(max) {}

    // Each of the four corners twice.
    static constexpr int CornerCount = 8;
    // The largest and the lowest floats: what the bounds of a set of points start from.
    static constexpr Vector2 MaxVector2{std::numeric_limits<float>::max()};
    static constexpr Vector2 MinVector2{std::numeric_limits<float>::lowest()};

    friend constexpr bool operator==(const BoundingBox2D&, const BoundingBox2D&) = default;
};

}  // namespace Varnis::Geometry
