/*
 * Derives six planes and eight corners from a matrix and answers containment, plane and ray
 * queries from them. SetMatrix fills both arrays, so they stay in step with matrix_; the planes
 * come first because each corner is where three of them meet. Points, volumes and rays are tested
 * against the planes, a single plane against the corners. The normals point outwards, so a
 * positive DotCoordinate means outside.
 */
#include "base/geometry/BoundingFrustum.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <stdexcept>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/BoundingSphere.h"
#include "base/geometry/Ray.h"

namespace Varnis::Geometry {

namespace {

// Scales D with the normal, so the plane stays in place and DotCoordinate becomes a distance,
// which BoundingSphere compares with its radius. Normal (0, 0, 2) with D -6 becomes (0, 0, 1) with
// -3: still z = 3.
Plane WithNormalOfLengthOne(const Plane& plane) {
    const float factor = 1 / plane.Normal.Length();
    return {plane.Normal * factor, plane.D * factor};
}

// Solves dot(Normal, p) + D = 0 for three planes at once. The divisor is 0 when the normals lie in
// one plane, as with two parallel planes.
Vector3 MeetingPoint(const Plane& a, const Plane& b, const Plane& c) {
    const Vector3 bc = Vector3::Cross(b.Normal, c.Normal);
    const Vector3 ca = Vector3::Cross(c.Normal, a.Normal);
    const Vector3 ab = Vector3::Cross(a.Normal, b.Normal);
    return (a.D * bc + b.D * ca + c.D * ab) / -Vector3::Dot(a.Normal, bc);
}

}  // namespace

void BoundingFrustum::SetMatrix(const Matrix& value) {
    const Matrix& m = value;
    matrix_ = value;
    // Each limit is rewritten to be positive outside: x <= w becomes x - w, hence column 1 minus
    // column 4 for Right. The order must match the indices in Near() to Bottom().
    planes_ = {
        Plane(-m.M13, -m.M23, -m.M33, -m.M43),
        Plane(m.M13 - m.M14, m.M23 - m.M24, m.M33 - m.M34, m.M43 - m.M44),
        Plane(-m.M14 - m.M11, -m.M24 - m.M21, -m.M34 - m.M31, -m.M44 - m.M41),
        Plane(m.M11 - m.M14, m.M21 - m.M24, m.M31 - m.M34, m.M41 - m.M44),
        Plane(m.M12 - m.M14, m.M22 - m.M24, m.M32 - m.M34, m.M42 - m.M44),
        Plane(-m.M14 - m.M12, -m.M24 - m.M22, -m.M34 - m.M32, -m.M44 - m.M42),
    };
    for (Plane& plane : planes_) plane = WithNormalOfLengthOne(plane);

    corners_ = {
        MeetingPoint(Near(), Left(), Top()),     MeetingPoint(Near(), Right(), Top()),
        MeetingPoint(Near(), Right(), Bottom()), MeetingPoint(Near(), Left(), Bottom()),
        MeetingPoint(Far(), Left(), Top()),      MeetingPoint(Far(), Right(), Top()),
        MeetingPoint(Far(), Right(), Bottom()),  MeetingPoint(Far(), Left(), Bottom()),
    };
}

void BoundingFrustum::GetCorners(std::span<Vector3> corners) const {
    // Checked before copying, so a span that is too short stays unchanged.
    if (corners.size() < CornerCount) throw std::out_of_range("corners");
    std::ranges::copy(corners_, corners.begin());
}

ContainmentType BoundingFrustum::Contains(const Vector3& point) const noexcept {
    const bool isOutside =
        std::ranges::any_of(planes_, [&](const Plane& plane) { return plane.DotCoordinate(point) > 0; });
    return isOutside ? ContainmentType::Disjoint : ContainmentType::Contains;
}

template <class Volume>
ContainmentType BoundingFrustum::ContainsVolume(const Volume& volume) const noexcept {
    // An Intersecting plane does not end the loop, since a later one may still have the whole
    // volume in front of it.
    bool intersects = false;
    for (const Plane& plane : planes_) {
        const PlaneIntersectionType side = volume.Intersects(plane);
        if (side == PlaneIntersectionType::Front) return ContainmentType::Disjoint;
        intersects |= side == PlaneIntersectionType::Intersecting;
    }
    return intersects ? ContainmentType::Intersects : ContainmentType::Contains;
}

ContainmentType BoundingFrustum::Contains(const BoundingBox& box) const noexcept {
    return ContainsVolume(box);
}
ContainmentType BoundingFrustum::Contains(const BoundingSphere& sphere) const noexcept {
    return ContainsVolume(sphere);
}
ContainmentType BoundingFrustum::Contains(const BoundingFrustum& other) const noexcept {
    // Its own corners lie on its planes, so the plane tests alone could report an equal frustum as
    // Intersects.
    return *this == other ? ContainmentType::Contains : ContainsVolume(other);
}

PlaneIntersectionType BoundingFrustum::Intersects(const Plane& plane) const noexcept {
    // The volume is convex: when all corners are on one side, so is everything between them.
    const PlaneIntersectionType side = plane.Intersects(corners_[0]);
    const bool isOneSide = std::ranges::all_of(
        corners_, [&](const Vector3& corner) { return plane.Intersects(corner) == side; });
    return isOneSide ? side : PlaneIntersectionType::Intersecting;
}

std::optional<float> BoundingFrustum::Intersects(const Ray& ray) const noexcept {
    // Starting at 0 ignores what lies behind the ray and gives 0 for a start inside.
    float enters = 0;
    float leaves = std::numeric_limits<float>::infinity();
    for (const Plane& plane : planes_) {
        const float outside = plane.DotCoordinate(ray.Position);
        const float speed = plane.DotNormal(ray.Direction);
        // A negative speed approaches the inside: outside 6 at speed -2 enters at 3. A positive
        // one leaves it: outside -6 at speed 2 leaves at 3. At speed 0 the ray stays on its side
        // of the plane.
        if (speed < 0)
            enters = std::max(enters, outside / -speed);
        else if (speed > 0)
            leaves = std::min(leaves, -outside / speed);
        else if (outside > 0)
            return std::nullopt;
    }
    return enters <= leaves ? std::optional(enters) : std::nullopt;
}

std::string BoundingFrustum::ToString() const {
    return "{Near: " + Near().ToString() + " Far:" + Far().ToString() + " Left:" + Left().ToString() +
           " Right:" + Right().ToString() + " Top:" + Top().ToString() + " Bottom:" + Bottom().ToString() +
           "}";
}

std::string BoundingFrustum::DebugDisplayString() const {
    // The index picks both name and plane, so this order must be that of planes_.
    constexpr std::array names{"Near( ", "Far( ", "Left( ", "Right( ", "Top( ", "Bottom( "};
    std::string text;
    for (std::size_t i = 0; i < names.size(); ++i)
        text += names[i] + planes_[i].DebugDisplayString() + (i + 1 < names.size() ? " )  \r\n" : " )  ");
    return text;
}

}  // namespace Varnis::Geometry
