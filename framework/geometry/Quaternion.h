#pragma once

#include "framework/geometry/Vector3.h"

namespace Varnis::Geometry {

// A rotation: (X, Y, Z) is the vector part, W the scalar part. A rotation has length 1; callers keep it so.
struct Quaternion {
    float X = 0;
    float Y = 0;
    float Z = 0;
    float W = 0;

    constexpr Quaternion() = default;
    constexpr Quaternion(float x, float y, float z, float w) : X(x), Y(y), Z(z), W(w) {}
    constexpr Quaternion(const Vector3& vectorPart, float scalarPart)
        : X(vectorPart.X), Y(vectorPart.Y), Z(vectorPart.Z), W(scalarPart) {}

    // No rotation.
    static const Quaternion Identity;

    friend constexpr bool operator==(const Quaternion&, const Quaternion&) = default;
};

inline constexpr Quaternion Quaternion::Identity{0, 0, 0, 1};

}  // namespace Varnis::Geometry
