#pragma once

#include "framework/geometry/Vector3.h"
#include "framework/geometry/Vector4.h"

namespace Varnis::Geometry {

// The points p with Normal * p + D = 0. Where the sum is above 0 is the front. No member but Normalize and
// the constructor from three points makes the normal one long.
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

    friend constexpr bool operator==(const Plane&, const Plane&) = default;
};

}  // namespace Varnis::Geometry
