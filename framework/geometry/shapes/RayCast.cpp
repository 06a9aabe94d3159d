/*
 * Finds where a ray meets a plane or an axis-aligned box, and the angle between two vectors. The
 * forms that take a RayCast unpack it and call the forms with plain vectors, which hold the
 * calculations. Positions along a ray are measured in multiples of its direction vector, so that
 * vector needs no length of 1 for a correct point.
 */
#include "framework/geometry/shapes/RayCast.h"

#include <cmath>
#include <utility>

#include "framework/geometry/CMath.h"
#include "framework/geometry/numbers/Trigonometry.h"

namespace Varnis::Geometry {

Vector3 RayCast::RayPlaneIntersection(const Vector3& rayCenter, const Vector3& rayNormal,
                                      const Vector3& planePoint, const Vector3& planeNormal) noexcept {
    // Solves Dot(planeNormal, rayCenter + rayNormal * part) = Dot(planeNormal, planePoint) for
    // part. With the plane at Z = 10, a start at Z = 4 and a direction of 2 along Z, part is (10 -
    // 4) / 2 = 3. A negative part gives a point behind the start, which is returned as well.
    const float part = (Vector3::Dot(planeNormal, planePoint) - Vector3::Dot(planeNormal, rayCenter)) /
                       Vector3::Dot(planeNormal, rayNormal);
    return rayCenter + rayNormal * part;
}

Vector3 RayCast::RayPlaneIntersection(const RayCast& ray, const Plane& plane) noexcept {
    return RayPlaneIntersection(ray.center, ray.normal, plane.point, plane.normal);
}

std::optional<Vector3> RayCast::RayBoundingBoxIntersection(const Vector3& rayCenter, const Vector3& rayNormal,
                                                           const Vector3& boxMin,
                                                           const Vector3& boxMax) noexcept {
    // The ray is in the box where it is between both faces on every axis: from `enter` to `leave`.
    std::optional<float> enter;
    std::optional<float> leave;
    for (float Vector3::*axis : {&Vector3::X, &Vector3::Y, &Vector3::Z}) {
        const float start = rayCenter.*axis;
        const float direction = rayNormal.*axis;
        // Nearly parallel to this pair of faces: the ray is between them for its whole length or
        // not at all, and the division below would be by almost zero.
        if (std::abs(direction) < 1e-6f) {
            if (start < boxMin.*axis || start > boxMax.*axis) return std::nullopt;
            continue;
        }
        float near = (boxMin.*axis - start) / direction;
        float far = (boxMax.*axis - start) / direction;
        // With a negative direction the ray meets the face at boxMax first.
        if (near > far) std::swap(near, far);
        // The stretches must overlap: 2 to 5 on X and 6 to 8 on Y have no common part, so the ray
        // misses.
        if ((enter && far < *enter) || (leave && near > *leave)) return std::nullopt;
        if (!enter || near > *enter) enter = near;
        if (!leave || far < *leave) leave = far;
    }
    // The start itself is the answer if it lies inside. `enter` is empty only if no axis had a
    // usable direction and the start passed each range test.
    if (!enter || (*enter < 0 && *leave > 0)) return rayCenter;
    // The box ends at or before the start, so it is behind the ray.
    if (*enter < 0) return std::nullopt;
    return rayCenter + rayNormal * *enter;
}

std::optional<Vector3> RayCast::RayBoundingBoxIntersection(const RayCast& ray,
                                                           const BoundingBox& box) noexcept {
    return RayBoundingBoxIntersection(ray.center, ray.normal, box.Min, box.Max);
}

float RayCast::CalculateAngle(const Vector3& first, const Vector3& second) noexcept {
    const float cosine = Vector3::Dot(first, second) / (first.Length() * second.Length());
    // Rounding can push the cosine of parallel vectors slightly past 1 or -1, where an arc cosine
    // has no value.
    return static_cast<float>(Trigonometry::Acos(MathHelper::Clamp(cosine, -1.0f, 1.0f)));
}

void RayCast::CalculateAngle(const Vector3& first, const Vector3& second, float& result) noexcept {
    result = CalculateAngle(first, second);
}

}  // namespace Varnis::Geometry
