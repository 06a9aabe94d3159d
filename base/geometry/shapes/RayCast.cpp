/*
 * Finds where a ray meets a plane or a box, and measures the angle between two directions.
 * Overloads that take a RayCast unpack its fields and call the ones for plain vectors, which do
 * the work. The box test asks Ray for the part of the ray inside the box and turns it into a
 * point.
 */
#include "base/geometry/shapes/RayCast.h"

#include "base/geometry/MathHelper.h"
#include "base/geometry/Ray.h"
#include "base/geometry/numbers/Trigonometry.h"

namespace Varnis::Geometry {

Vector3 RayCast::RayPlaneIntersection(const Vector3& rayCenter, const Vector3& rayNormal,
                                      const Vector3& planePoint, const Vector3& planeNormal) noexcept {
    // Measured in lengths of rayNormal, so neither normal needs length 1. From height 10 straight
    // down to a plane at height 0: (0 - 10) / -1 = 10.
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
    const std::optional<Ray::Part> part = Ray(rayCenter, rayNormal).PartIn({boxMin, boxMax});
    if (!part) return std::nullopt;
    // Enters -3 with Leaves 5 means the start is inside; -3 with -1 means the box lies behind,
    // which the next line rejects.
    if (!part->Enters || (*part->Enters < 0 && *part->Leaves > 0)) return rayCenter;
    if (*part->Enters < 0) return std::nullopt;
    return rayCenter + rayNormal * *part->Enters;
}

std::optional<Vector3> RayCast::RayBoundingBoxIntersection(const RayCast& ray,
                                                           const BoundingBox& box) noexcept {
    return RayBoundingBoxIntersection(ray.center, ray.normal, box.Min, box.Max);
}

float RayCast::CalculateAngle(const Vector3& first, const Vector3& second) noexcept {
    const float cosine = Vector3::Dot(first, second) / (first.Length() * second.Length());
    // Rounding can push the cosine of parallel directions slightly past 1, where Acos gives NaN.
    return static_cast<float>(Trigonometry::Acos(MathHelper::Clamp(cosine, -1.0f, 1.0f)));
}

void RayCast::CalculateAngle(const Vector3& first, const Vector3& second, float& result) noexcept {
    result = CalculateAngle(first, second);
}

}  // namespace Varnis::Geometry
