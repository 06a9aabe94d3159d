/*
 * Tests whether segments, lines, circles, polygons and spheres meet, and for some of them finds
 * where. Segment crossings go through Cross, projections onto a line through Foot, and both
 * circle-against-segment tests through NearestPoint. A sliding move chains two of these steps:
 * first the crossing test, then the projection of the target onto the border's line. Nothing is
 * kept between calls; results leave through return values and reference parameters.
 */
#include "base/geometry/shapes/CollisionMath.h"

#include <cmath>

#include "base/geometry/CMath.h"
#include "base/geometry/VectorHelper.h"

namespace Varnis::Geometry::CollisionMath {

namespace {

// Whether the segments cross, and where: `part` is the share of the way from a to b.
bool Cross(const Vector2& a, const Vector2& b, const Vector2& c, const Vector2& d, double& part) {
    // The cross product of the two directions. It is 0 for parallel segments and for a segment of
    // length 0, so segments that overlap on one line do not count as crossing.
    const float denominator = (b.X - a.X) * (d.Y - c.Y) - (b.Y - a.Y) * (d.X - c.X);
    if (denominator == 0) return false;
    const float alongCD = (a.Y - c.Y) * (b.X - a.X) - (a.X - c.X) * (b.Y - a.Y);
    // For a (0, 0), b (4, 0), c (1, -1), d (1, 1) the denominator is 8, alongCD 4 and alongAB 2.
    // So s is 0.5 and part 0.25, which puts the crossing at (1, 0).
    const float alongAB = (a.Y - c.Y) * (d.X - c.X) - (a.X - c.X) * (d.Y - c.Y);
    const double s = static_cast<double>(alongCD) / denominator;
    part = static_cast<double>(alongAB) / denominator;
    // Both shares must lie in [0, 1], ends included. `part` has been written by now even when the
    // answer is false.
    return !(s > 1 || part < 0 || part > 1 || s < 0);
}

// The foot of the perpendicular from `point` to a line. The line has a direction and no slope, which would be
// infinite or lose all precision for nearly vertical or horizontal lines.
Vector2 Foot(const Vector2& line, double directionX, double directionY, const Vector2& point) {
    if (directionX == 0) return {line.X, point.Y};
    if (directionY == 0) return {point.X, line.Y};
    const double x = line.X;
    const double y = line.Y;
    // Dividing by the squared length means the direction need not have length 1. From (0, 0) along
    // (2, 2), the point (4, 0) gives 8 / 8 = 1 and the foot (2, 2).
    const double part = ((point.X - x) * directionX + (point.Y - y) * directionY) /
                        (directionX * directionX + directionY * directionY);
    return {static_cast<float>(x + part * directionX), static_cast<float>(y + part * directionY)};
}

// False for a segment of length 0.
bool NearestPoint(const Vector2& center, const Vector2& lineStart, const Vector2& lineEnd, Vector2& nearest) {
    const Vector2 line = lineEnd - lineStart;
    const float lengthSquared = line.LengthSquared();
    if (lengthSquared <= 0) return false;
    // The clamp keeps the point on the segment. From (0, 0) to (10, 0) with the centre at (13, 4),
    // the share 1.3 becomes 1 and the nearest point is the end (10, 0).
    const float part = CMath::Clamp(Vector2::Dot(center - lineStart, line) / lengthSquared, 0.0f, 1.0f);
    nearest = lineStart + line * part;
    return true;
}

}  // namespace

bool CircleCircleIntersect(const Vector2& center1, float radius1, const Vector2& center2,
                           float radius2) noexcept {
    const float reach = radius1 + radius2;
    // Comparing squares avoids a square root.
    return Vector2::DistanceSquared(center2, center1) <= reach * reach;
}

bool LineLineIntersect(const Vector2& a, const Vector2& b, const Vector2& c, const Vector2& d,
                       Vector2& point) noexcept {
    double part = 0;
    const bool cross = Cross(a, b, c, d, part);
    point = cross ? Vector2(static_cast<float>(a.X + part * (b.X - a.X)),
                            static_cast<float>(a.Y + part * (b.Y - a.Y)))
                  : Vector2::Zero;
    return cross;
}

bool LineLineIntersect(const Vector2& a, const Vector2& b, const Vector2& c, const Vector2& d) noexcept {
    double part = 0;
    return Cross(a, b, c, d, part);
}

bool LineLineIntersectStraight(const Vector2& sp0, const Vector2& sp1, const Vector2& dp0, const Vector2& dp1,
                               Vector2& point) noexcept {
    const bool isSVertical = sp0.X == sp1.X;
    const bool isDVertical = dp0.X == dp1.X;
    const float slopeS = (sp1.Y - sp0.Y) / (sp1.X - sp0.X);
    const float slopeD = (dp1.Y - dp0.Y) / (dp1.X - dp0.X);
    // A vertical line has no usable slope, so verticality is checked first and a vertical line's
    // slope is not used in any branch below. Two vertical lines or two equal slopes are parallel,
    // even when both lines are the same.
    if (isSVertical ? isDVertical : !isDVertical && slopeS == slopeD) {
        point = Vector2::Zero;
        return false;
    }
    if (isSVertical) {
        point = {sp0.X, dp0.Y + slopeD * (sp0.X - dp0.X)};
    } else if (isDVertical) {
        point = {dp0.X, sp0.Y + slopeS * (dp0.X - sp0.X)};
    } else {
        // Sets the two line equations equal and solves for x. Slope 1 through (0, 0) and slope -1
        // through (0, 4) give 4 / 2 = 2, hence the point (2, 2).
        const float x = (slopeS * sp0.X - slopeD * dp0.X - sp0.Y + dp0.Y) / (slopeS - slopeD);
        point = {x, slopeS * x - slopeS * sp0.X + sp0.Y};
    }
    return true;
}

void GetProjectivePoint(const Vector2& lineA, const Vector2& lineB, const Vector2& pOut,
                        Vector2& pProject) noexcept {
    pProject =
        Foot(lineA, static_cast<double>(lineB.X) - lineA.X, static_cast<double>(lineB.Y) - lineA.Y, pOut);
}

void GetProjectivePoint(const Vector2& pLine, double k, const Vector2& pOut, Vector2& pProject) noexcept {
    const bool isSteep = std::abs(k) > 1;
    // The direction (1, k) is divided by k for steep lines, so neither part exceeds 1 in size and
    // the squares in Foot cannot overflow. An infinite k becomes (0, 1), a vertical line.
    pProject = Foot(pLine, isSteep ? 1 / k : 1, isSteep ? 1 : k, pOut);
}

// `from` and `to` are copies, so `touch` may be the caller's own variable for either: the crossing
// test overwrites `touch` before `to` is read again. Without a crossing, `touch` is (0, 0).
bool MoveToLineBorder(Vector2 from, Vector2 to, const Vector2& lineA, const Vector2& lineB,
                      Vector2& touch) noexcept {
    if (!LineLineIntersect(lineA, lineB, from, to, touch)) return false;
    GetProjectivePoint(lineA, lineB, to, touch);
    return true;
}

bool MoveToPolyBorder(Vector2 from, Vector2 to, std::span<const Vector2> polygon, Vector2& touch) noexcept {
    // This value remains only for fewer than two points; each edge tested below writes `touch`
    // itself.
    touch = Vector2::NaN;
    if (polygon.size() < 2) return false;
    for (std::size_t i = 0; i + 1 < polygon.size(); ++i) {
        if (MoveToLineBorder(from, to, polygon[i], polygon[i + 1], touch)) return true;
    }
    // The closing edge needs at least three points. With two it would be the same edge again,
    // reversed.
    return polygon.size() > 2 && MoveToLineBorder(from, to, polygon.back(), polygon.front(), touch);
}

bool CircleLineCollide(const Vector2& center, float radius, const Vector2& lineStart, const Vector2& lineEnd,
                       CircleLineCollisionResult& result) noexcept {
    Vector2 nearest;
    if (!NearestPoint(center, lineStart, lineEnd, nearest)) return false;
    result.Normal = center - nearest;
    // Point and Normal are set even when there is no collision. Normal then keeps its full length,
    // and Distance stays as it was.
    result.Point = nearest;
    const float distanceSquared = result.Normal.LengthSquared();
    result.Collision = !(distanceSquared != 0 && distanceSquared > radius * radius);
    if (!result.Collision) return false;
    // Must come before Normalize, which destroys the length. With radius 5 and the centre 3 away
    // from the segment, the depth is 2.
    result.Distance = radius - result.Normal.Length();
    result.Normal.Normalize();
    return true;
}

bool CircleLineCollide(const Vector2& center, float radius, const Vector2& lineStart,
                       const Vector2& lineEnd) noexcept {
    Vector2 nearest;
    if (!NearestPoint(center, lineStart, lineEnd, nearest)) return false;
    const float distanceSquared = Vector2::DistanceSquared(center, nearest);
    return distanceSquared <= radius * radius || distanceSquared == 0;
}

bool PointInPolygon(const Vector2& center, std::span<const Vector2> list) noexcept {
    // How often the border winds around the point: each edge that crosses its height to the right counts.
    int winding = 0;
    for (std::size_t i = 0; i < list.size(); ++i) {
        const Vector2& p0 = list[i];
        const Vector2& p1 = i + 1 < list.size() ? list[i + 1] : list[0];
        // An edge includes its lower end and excludes its upper one, so a corner shared by two
        // edges is not counted twice, and horizontal edges never count. In the square (0, 0), (2,
        // 0), (2, 2), (0, 2), the point (1, 1) gets +1 from the right edge and nothing from the
        // left.
        if (p0.Y <= center.Y) {
            if (p1.Y > center.Y && PointOnLineLeft(p0, p1, center) > 0) ++winding;
        } else if (p0.Y > center.Y && p1.Y <= center.Y && PointOnLineLeft(p0, p1, center) < 0) {
            --winding;
        }
    }
    // The sign depends only on which way round the corners are listed, so either order works.
    return winding != 0;
}

Vector2 MoveToByRadians(const Vector2& p, float degree, float distance) noexcept {
    // `degree` is an angle in radians; StripCorners adds a quarter turn to it as PI_DIV_2.
    return VectorHelper::vectorAdd(p, degree, distance);
}

std::array<Vector2, 4> StripCorners(const Vector2& start, const Vector2& end, float direction,
                                    float halfWidth) noexcept {
    const float left = direction + CMath::PI_DIV_2;
    const float right = direction - CMath::PI_DIV_2;
    // Both sides of `start`, then `end` with the sides swapped, so that the outline does not cross
    // itself. Turning `direction` around swaps left and right but gives the same strip.
    return {MoveToByRadians(start, left, halfWidth), MoveToByRadians(start, right, halfWidth),
            MoveToByRadians(end, right, halfWidth), MoveToByRadians(end, left, halfWidth)};
}

bool SphereContainsPoint(const Vector3& center, float radius, const Vector3& point) noexcept {
    return radius * radius >= Vector3::DistanceSquared(center, point);
}

bool SphereIntersectSphere(const Vector3& p1, float r1, const Vector3& p2, float r2) noexcept {
    const float reach = r1 + r2;
    // Radii 1 and 2 with centres 3 apart compare 9 with 9, so the spheres meet.
    return Vector3::DistanceSquared(p1, p2) <= reach * reach;
}

}  // namespace Varnis::Geometry::CollisionMath
