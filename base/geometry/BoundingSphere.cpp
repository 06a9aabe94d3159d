/*
 * Tests spheres against other shapes and builds spheres around boxes, frustums, points and other
 * spheres. Distances between points are compared as squares, which saves the root. Box, frustum
 * and ray tests are partly or wholly handed to the other shape, so their results follow its rules.
 * CreateFromFrustum goes through CreateFromPoints, which takes its centre from the bounding box of
 * the points.
 */
#include "base/geometry/BoundingSphere.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <stdexcept>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/BoundingFrustum.h"
#include "base/geometry/Ray.h"
#include "base/geometry/numbers/FloatHash.h"
#include "base/geometry/numbers/FloatText.h"

namespace Varnis::Geometry {

namespace {

// A sphere is convex, so holding all corners means holding the whole body between them. Corners on
// the surface count as held.
template <class Corners>
bool HasAll(const BoundingSphere& sphere, const Corners& corners) {
    return std::ranges::none_of(
        corners, [&](const Vector3& corner) { return sphere.Contains(corner) == ContainmentType::Disjoint; });
}

}  // namespace

ContainmentType BoundingSphere::Contains(const BoundingSphere& sphere) const noexcept {
    const float distance = Vector3::DistanceSquared(sphere.Center, Center);
    const float reach = Radius + sphere.Radius;
    if (distance > reach * reach) return ContainmentType::Disjoint;
    const float room = Radius - sphere.Radius;
    // The sign is tested before squaring: radius 1 around radius 3 gives room -2, whose square 4
    // would otherwise pass for a distance of 1.
    return room >= 0 && distance <= room * room ? ContainmentType::Contains : ContainmentType::Intersects;
}

ContainmentType BoundingSphere::Contains(const BoundingBox& box) const noexcept {
    if (HasAll(*this, box.GetCorners())) return ContainmentType::Contains;
    return box.Intersects(*this) ? ContainmentType::Intersects : ContainmentType::Disjoint;
}

ContainmentType BoundingSphere::Contains(const BoundingFrustum& frustum) const noexcept {
    if (HasAll(*this, frustum.GetCorners())) return ContainmentType::Contains;
    // The frustum tests only its planes, so a sphere near its edge may give Intersects though the
    // two are apart.
    return frustum.Intersects(*this) ? ContainmentType::Intersects : ContainmentType::Disjoint;
}

bool BoundingSphere::Intersects(const BoundingBox& box) const noexcept {
    return box.Intersects(*this);
}

PlaneIntersectionType BoundingSphere::Intersects(const Plane& plane) const noexcept {
    // This is a distance only if the plane's normal has length 1. With radius 2, a side of 3 is
    // Front, -3 is Back and 2 still Intersecting.
    const float side = plane.DotCoordinate(Center);
    if (side > Radius) return PlaneIntersectionType::Front;
    return side < -Radius ? PlaneIntersectionType::Back : PlaneIntersectionType::Intersecting;
}

std::optional<float> BoundingSphere::Intersects(const Ray& ray) const noexcept {
    return ray.Intersects(*this);
}

BoundingSphere BoundingSphere::Transform(const Matrix& matrix) const noexcept {
    // Compares squared axis lengths, so one root is enough: scales of 1, 2 and 3 give 9, and the
    // radius triples.
    const float scale = std::max(
        {matrix.Right().LengthSquared(), matrix.Up().LengthSquared(), matrix.Backward().LengthSquared()});
    return {Vector3::Transform(Center, matrix), Radius * std::sqrt(scale)};
}

BoundingSphere BoundingSphere::CreateFromBoundingBox(const BoundingBox& box) noexcept {
    const Vector3 center = (box.Min + box.Max) / 2;
    return {center, Vector3::Distance(center, box.Max)};
}

BoundingSphere BoundingSphere::CreateFromFrustum(const BoundingFrustum& frustum) {
    return CreateFromPoints(frustum.GetCorners());
}

BoundingSphere BoundingSphere::CreateFromPoints(std::span<const Vector3> points) {
    if (points.empty()) throw std::invalid_argument("You should have at least one point in points.");
    // Only the centre is kept, as the box's corners may lie farther out than any point. (0, 1, 0),
    // (4, 1, 0), (2, 0, 0) and (2, 2, 0) give centre (2, 1, 0) and radius 2, not the root of 5.
    const Vector3 center = CreateFromBoundingBox(BoundingBox::CreateFromPoints(points)).Center;
    float distance = 0;
    for (const Vector3& point : points)
        distance = std::max(distance, Vector3::DistanceSquared(point, center));
    // The square of the rounded root may fall short of the farthest point.
    float radius = std::sqrt(distance);
    // Contains compares with Radius * Radius, so a root rounded down would leave the farthest
    // point Disjoint.
    if (radius * radius < distance) radius = std::nextafter(radius, std::numeric_limits<float>::infinity());
    return {center, radius};
}

BoundingSphere BoundingSphere::CreateMerged(const BoundingSphere& a, const BoundingSphere& b) noexcept {
    const Vector3 way = b.Center - a.Center;
    const float distance = way.Length();
    // When one sphere holds the other, the larger is the answer. Equal centres with radii of 0 or
    // more end here too, which keeps the division by distance below from meeting 0.
    if (distance <= a.Radius + b.Radius) {
        if (distance <= a.Radius - b.Radius) return a;
        if (distance <= b.Radius - a.Radius) return b;
    }
    // Both reaches are measured from b's centre: left away from a, right back past a. Radii 1 at x
    // = 0 and x = 4 give 1 and 5, so the centre moves back by 2 to x = 2 and the radius is 3.
    const float left = std::max(a.Radius - distance, b.Radius);
    const float right = std::max(a.Radius + distance, b.Radius);
    return {a.Center + way + way * ((left - right) / (2 * distance)), (left + right) / 2};
}

std::string BoundingSphere::ToString() const {
    return "{{Center:" + Center.ToString() + " Radius:" + ToText(Radius) + "}}";
}
std::string BoundingSphere::DebugDisplayString() const {
    return "Pos( " + Center.DebugDisplayString() + " )  \r\nRadius( " + ToText(Radius) + " )";
}
std::int32_t BoundingSphere::GetHashCode() const noexcept {
    return Center.GetHashCode() + FloatHash(Radius);
}

}  // namespace Varnis::Geometry
