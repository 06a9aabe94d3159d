#pragma once

#include <optional>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/Vector3.h"

namespace Varnis::Geometry {

// A ray with a length. The functions here ignore the length.
struct RayCast {
    struct Plane {
        Vector3 point;
        Vector3 normal;

        constexpr Plane() = default;
        constexpr Plane(const Vector3& p, const Vector3& n) : point(p), normal(n) {}
    };

    Vector3 center;
    Vector3 normal;
    float distance = 0;

    constexpr RayCast() = default;
    constexpr RayCast(const Vector3& c, const Vector3& t, float len) : center(c), normal(t), distance(len) {}

    // Where the line of the ray meets the plane, also behind the ray's start. Not finite when line and plane
    // are parallel.
    static Vector3 RayPlaneIntersection(const Vector3& rayCenter, const Vector3& rayNormal,
                                        const Vector3& planePoint, const Vector3& planeNormal) noexcept;
    static Vector3 RayPlaneIntersection(const RayCast& ray, const Plane& plane) noexcept;

    // Where the ray enters the box; its own start if that lies inside.
    static std::optional<Vector3> RayBoundingBoxIntersection(const Vector3& rayCenter,
                                                             const Vector3& rayNormal, const Vector3& boxMin,
                                                             const Vector3& boxMax) noexcept;
    static std::optional<Vector3> RayBoundingBoxIntersection(const RayCast& ray,
                                                             const BoundingBox& box) noexcept;

    // The angle between two directions, from 0 to pi.
    static float CalculateAngle(const Vector3& first, const Vector3& second) noexcept;
    static void CalculateAngle(const Vector3& first, const Vector3& second, float& result) noexcept;
};

}  // namespace Varnis::Geometry
