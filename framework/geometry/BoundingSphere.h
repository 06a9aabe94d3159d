/*
 * Holds a sphere as centre and radius, compared exactly; nothing here keeps the radius from being
 * negative.
 */
#pragma once

#include "framework/geometry/Vector3.h"

namespace Varnis::Geometry {

struct BoundingSphere {
    Vector3 Center;
    float Radius = 0;

    constexpr BoundingSphere() = default;
    constexpr BoundingSphere(const Vector3& center, float radius) : Center(center), Radius(radius) {}

    friend constexpr bool operator==(const BoundingSphere&, const BoundingSphere&) = default;
};

}  // namespace Varnis::Geometry
