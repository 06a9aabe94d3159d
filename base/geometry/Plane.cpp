/*
 * Rescales and transforms planes, and passes the tests against boxes, spheres and frustums to
 * those volumes, which hold the geometry. Each transform returns a new plane and leaves its
 * argument as it was.
 */
#include "base/geometry/Plane.h"

#include <cmath>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/BoundingFrustum.h"
#include "base/geometry/BoundingSphere.h"
#include "base/geometry/numbers/FloatHash.h"
#include "base/geometry/numbers/FloatText.h"

namespace Varnis::Geometry {

// Normal and D shrink by the same factor, which keeps the same points: (0, 2, 0) with D 4 becomes
// (0, 1, 0) with D 2, both at y = -2. A normal of length 0 gives NaN.
Plane Plane::Normalize(const Plane& plane) noexcept {
    const float squared = plane.Normal.LengthSquared();
    if (std::fabs(squared - 1) < 1.1920929e-07f) return plane;
    const float factor = 1 / std::sqrt(squared);
    return {plane.Normal * factor, plane.D * factor};
}

Plane Plane::Transform(const Plane& plane, const Matrix& matrix) noexcept {
    // Points are multiplied by the matrix, so the plane needs the transposed inverse to keep its
    // sum at 0. Moving y = 2 up by 3 turns D from -2 into -5. Scaling changes the length of the
    // normal, and a matrix without an inverse gives NaN.
    const Matrix back = Matrix::Transpose(Matrix::Invert(matrix));
    return Plane(Vector4::Transform(Vector4(plane.Normal, plane.D), back));
}
Plane Plane::Transform(const Plane& plane, const Quaternion& rotation) noexcept {
    // A rotation about the origin leaves the plane's distance from it unchanged, so D stays.
    return {Vector3::Transform(plane.Normal, rotation), plane.D};
}

PlaneIntersectionType Plane::Intersects(const BoundingBox& box) const noexcept {
    return box.Intersects(*this);
}
PlaneIntersectionType Plane::Intersects(const BoundingSphere& sphere) const noexcept {
    return sphere.Intersects(*this);
}
PlaneIntersectionType Plane::Intersects(const BoundingFrustum& frustum) const noexcept {
    return frustum.Intersects(*this);
}

std::string Plane::ToString() const {
    return "{Normal:" + Normal.ToString() + " D:" + ToText(D) + "}";
}
std::string Plane::DebugDisplayString() const {
    return Normal.DebugDisplayString() + "  " + ToText(D);
}
std::int32_t Plane::GetHashCode() const noexcept {
    return Normal.GetHashCode() + FloatHash(D);
}

}  // namespace Varnis::Geometry
