/*
 * Derives six planes and eight corners from one matrix. SetMatrix reads the planes from the
 * matrix, scales them and then intersects them three at a time, so planes and corners match the
 * matrix it stores.
 */
#include "framework/geometry/BoundingFrustum.h"

namespace Varnis::Geometry {

namespace {

Plane WithNormalOfLengthOne(const Plane& plane) {
    // D is scaled along with the normal, which keeps the plane in place: normal (0, 0, 2) with D =
    // -4 becomes (0, 0, 1) with D = -2.
    const float factor = 1 / plane.Normal.Length();
    return {plane.Normal * factor, plane.D * factor};
}

// Solves Normal * p + D = 0 for three planes at once. The divisor is 0 unless they meet in a
// single point.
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
    // Points are row vectors, so each plane combines columns of the matrix. The sums are negative
    // inside, so the normals point outward. The first plane stands for z >= 0, not z >= -w.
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

}  // namespace Varnis::Geometry
