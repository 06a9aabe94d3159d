/*
 * Answers yes-or-no questions about flat shapes, and a few about bodies in space, from bare
 * numbers and without keeping state between calls. Questions are passed down to a few core tests:
 * the forms ending in W turn width and height into a far corner, a circle becomes an ellipse with
 * equal radii, and a flat-ended strip becomes a polygon of four corners. Strips and polygons
 * tested against a rectangle end in IntersectRectLine and from there in IntersectLine, so a change
 * to either reaches them too. Fan tests first compare distances, then leave the angles, in
 * radians, to IsInFanRange.
 */
#include "base/geometry/shapes/ShapeTests.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <stdexcept>

#include "base/geometry/CMath.h"
#include "base/geometry/numbers/Trigonometry.h"
#include "base/geometry/shapes/VoxelShapes.h"

namespace Varnis::CMath {

using Geometry::Vector2;
using Geometry::Vector3;
namespace CollisionMath = Geometry::CollisionMath;

// Compares squares, which spares a square root. The sign of sr is lost on the way, so -2 acts like
// 2.
bool IncludeRoundPoint(float sx, float sy, float sr, float px, float py) noexcept {
    return GetDistanceSquare(sx, sy, px, py) <= sr * sr;
}

bool IncludeRoundRound(float sx, float sy, float sr, float dx, float dy, float dr) noexcept {
    return IntersectRound(sx, sy, sr, dx, dy, dr);
}

// A circle has no dents, so it holds the whole rectangle once it holds the four corners. The order
// of the corners does not matter.
bool IncludeRoundRect(float sx, float sy, float sr, float dx1, float dy1, float dx2, float dy2) noexcept {
    return IncludeRoundPoint(sx, sy, sr, dx1, dy1) && IncludeRoundPoint(sx, sy, sr, dx2, dy2) &&
           IncludeRoundPoint(sx, sy, sr, dx1, dy2) && IncludeRoundPoint(sx, sy, sr, dx2, dy1);
}

bool IncludeSphere(float px, float py, float pz, float sx, float sy, float sz, float sr) noexcept {
    return Intersects3D({px, py, pz}, {sx, sy, sz}, sr);
}

bool IncludeRectPoint(float sx1, float sy1, float sx2, float sy2, float dx, float dy) noexcept {
    return IsIncludeEqual(dx, sx1, sx2) && IsIncludeEqual(dy, sy1, sy2);
}

bool IncludeRectPointW(float sx1, float sy1, float sw, float sh, float dx, float dy) noexcept {
    return IncludeRectPoint(sx1, sy1, sx1 + sw, sy1 + sh, dx, dy);
}

// Two opposite corners are enough, because both rectangles lie along the axes and the corners
// carry every extreme X and Y.
bool IncludeRectRect(float sx1, float sy1, float sx2, float sy2, float dx1, float dy1, float dx2,
                     float dy2) noexcept {
    return IncludeRectPoint(sx1, sy1, sx2, sy2, dx1, dy1) && IncludeRectPoint(sx1, sy1, sx2, sy2, dx2, dy2);
}

bool IncludeRectRectW(float sx1, float sy1, float sw, float sh, float dx1, float dy1, float dw,
                      float dh) noexcept {
    return IncludeRectRect(sx1, sy1, sx1 + sw, sy1 + sh, dx1, dy1, dx1 + dw, dy1 + dh);
}

// The angles are this method's own copies, so the changes IsInFanRange makes to them do not reach
// the caller.
bool IncludeFanPoint(float sx, float sy, float sr, float dx, float dy, float startAngle,
                     float endAngle) noexcept {
    if (GetDistanceSquare(sx, sy, dx, dy) > sr * sr) return false;
    return IsInFanRange(GetDegree(sx, sy, dx, dy), startAngle, endAngle);
}

// Treats the point as a rectangle without size, whose nearest point to the centre is the point
// itself. With centre (0, 0), rx 4 and ry 2, the point (2, 1) gives 4 * 4 + 16 * 1 = 32, which is
// within 16 * 4 = 64.
bool IncludeEllipsePoint(float x0, float y0, float rx, float ry, float dx, float dy) noexcept {
    return IntersectRectEllipse(dx, dy, dx, dy, x0, y0, rx, ry);
}

bool IncludeEllipseRect(float x0, float y0, float rx, float ry, float dx1, float dy1, float dx2,
                        float dy2) noexcept {
    return IncludeEllipsePoint(x0, y0, rx, ry, dx1, dy1) && IncludeEllipsePoint(x0, y0, rx, ry, dx2, dy1) &&
           IncludeEllipsePoint(x0, y0, rx, ry, dx1, dy2) && IncludeEllipsePoint(x0, y0, rx, ry, dx2, dy2);
}

bool IncludeStripWidthPoint(float lx1, float ly1, float lx2, float ly2, float line_r, float dx,
                            float dy) noexcept {
    std::array<Vector2, 4> corners;
    ToStripWidthPolygon(corners, lx1, ly1, lx2, ly2, line_r);
    return IncludePolygonPoint(corners, dx, dy);
}

bool IncludePolygonPoint(std::span<const Vector2> list, float dx, float dy) noexcept {
    return CollisionMath::PointInPolygon({dx, dy}, list);
}

// Looks at the corners alone, which settles the matter for a polygon without dents.
bool IncludePolygonRect(std::span<const Vector2> list, float dx1, float dy1, float dx2, float dy2) noexcept {
    return IncludePolygonPoint(list, dx1, dy1) && IncludePolygonPoint(list, dx2, dy1) &&
           IncludePolygonPoint(list, dx1, dy2) && IncludePolygonPoint(list, dx2, dy2);
}

bool Include3D(const Geometry::VoxelCylinder& shape, const Vector3& o) noexcept {
    return shape.Intersects(o);
}

bool Include3D(const Geometry::VoxelFan& shape, const Vector3& o) noexcept {
    return shape.Intersects(o);
}

bool Include3D(const Geometry::BoundingBox& shape, const Vector3& o) noexcept {
    return shape.Contains(o) != Geometry::ContainmentType::Disjoint;
}

bool Include3D(const Geometry::BoundingSphere& shape, const Vector3& o) noexcept {
    return shape.Contains(o) != Geometry::ContainmentType::Disjoint;
}

bool IntersectRound(float sx, float sy, float sr, float dx, float dy, float dr) noexcept {
    return CollisionMath::CircleCircleIntersect({sx, sy}, sr, {dx, dy}, dr);
}

bool IntersectSphere(float sx, float sy, float sz, float sr, float ox, float oy, float oz,
                     float or_) noexcept {
    return Intersects3D({sx, sy, sz}, sr, {ox, oy, oz}, or_);
}

// Rests on the distance between the two points, which is the same both ways. That is why
// IncludeSphere can pass the point first and the sphere's centre second.
bool Intersects3D(const Vector3& p1, const Vector3& p2, float distance) noexcept {
    return CollisionMath::SphereContainsPoint(p1, distance, p2);
}

bool Intersects3D(const Vector3& p1, float r1, const Vector3& p2, float r2) noexcept {
    return CollisionMath::SphereIntersectSphere(p1, r1, p2, r2);
}

// Looks for a gap on one of the four sides and negates the result. The comparisons are strict, so
// rectangles from 0 to 2 and from 2 to 4 meet: 2 < 2 is no gap. Both rectangles need their lowest
// corner first.
bool IntersectRect(float sx1, float sy1, float sx2, float sy2, float dx1, float dy1, float dx2,
                   float dy2) noexcept {
    return !(sy2 < dy1 || sx2 < dx1 || sx1 > dx2 || sy1 > dy2);
}

bool IntersectRectW(float sx1, float sy1, float sw, float sh, float dx1, float dy1, float dw,
                    float dh) noexcept {
    return IntersectRect(sx1, sy1, sx1 + sw, sy1 + sh, dx1, dy1, dx1 + dw, dy1 + dh);
}

bool IntersectRectEllipse(float xmin, float ymin, float xmax, float ymax, float x0, float y0, float rx,
                          float ry) noexcept {
    // A shortcut: for a centre inside, the steps below would find dx and dy to be 0 and give the
    // same answer.
    if (IncludeRectPoint(xmin, ymin, xmax, ymax, x0, y0)) return true;
    const auto nearest = [](float value, float min, float max) {
        if (value < min) return min;
        return value > max ? max : value;
    };
    // Finds the rectangle's nearest point on each axis by itself. This also makes each term of the
    // sum below as small as it can be, so the point is the right one however stretched the ellipse
    // is.
    const float dx = nearest(x0, xmin, xmax) - x0;
    const float dy = nearest(y0, ymin, ymax) - y0;
    const float rx2 = rx * rx;
    const float ry2 = ry * ry;
    // The ellipse equation multiplied by both squared radii, so a radius of 0 causes no division
    // by zero. With centre (0, 0), rx 4, ry 2 and nearest point (3, 1), it is 4 * 9 + 16 * 1 = 52
    // <= 64, a hit; at (4, 1) it is 80, a miss.
    return ry2 * (dx * dx) + rx2 * (dy * dy) <= rx2 * ry2;
}

bool IntersectRectEllipseW(float sx, float sy, float sw, float sh, float x0, float y0, float rx,
                           float ry) noexcept {
    return IntersectRectEllipse(sx, sy, sx + sw, sy + sh, x0, y0, rx, ry);
}

// Takes over the ellipse's rule for radii of 0: a circle with r = 0 meets every rectangle.
bool IntersectRectRound(float sx, float sy, float dx, float dy, float cx, float cy, float r) noexcept {
    return IntersectRectEllipse(sx, sy, dx, dy, cx, cy, r, r);
}

bool IntersectRectRoundW(float sx, float sy, float sw, float sh, float cx, float cy, float r) noexcept {
    return IntersectRectRound(sx, sy, sx + sw, sy + sh, cx, cy, r);
}

bool IntersectRectLine(float sx1, float sy1, float sx2, float sy2, float lx1, float ly1, float lx2,
                       float ly2) noexcept {
    float minX, minY, maxX, maxY;
    NormalRect(lx1, ly1, lx2, ly2, minX, minY, maxX, maxY);
    // More than a quick way out: IntersectLine counts segments on one line as meeting even when
    // they are apart. Without this, a segment from (10, 0) to (12, 0) would meet the lower edge of
    // a rectangle from (0, 0) to (2, 2).
    if (!IntersectRect(minX, minY, maxX, maxY, sx1, sy1, sx2, sy2)) return false;
    return IntersectLine(lx1, ly1, lx2, ly2, sx1, sy1, sx2, sy1) ||
           IntersectLine(lx1, ly1, lx2, ly2, sx2, sy1, sx2, sy2) ||
           IntersectLine(lx1, ly1, lx2, ly2, sx2, sy2, sx1, sy2) ||
           IntersectLine(lx1, ly1, lx2, ly2, sx1, sy2, sx1, sy1);
}

bool IntersectRectLineW(float sx, float sy, float sw, float sh, float lx1, float ly1, float lx2,
                        float ly2) noexcept {
    return IntersectRectLine(sx, sy, sx + sw, sy + sh, lx1, ly1, lx2, ly2);
}

bool IntersectLine(float p1_x, float p1_y, float p2_x, float p2_y, float q1_x, float q1_y, float q2_x,
                   float q2_y, bool ignore_touch) noexcept {
    // The ends of each segment have to lie on different sides of the other's line.
    const auto isSplit = [=](const Vector2& a, const Vector2& b, const Vector2& from, const Vector2& to) {
        // The minus sign makes the product positive when a and b lie on different sides: values of
        // -4 and 4 give -4 * -4 = 16. It is 0 when an end lies on the line itself, and
        // ignore_touch decides about that case.
        const float product =
            CollisionMath::PointOnLineLeft(from, to, a) * -CollisionMath::PointOnLineLeft(from, to, b);
        return !(product < 0 || (ignore_touch && product == 0));
    };
    const Vector2 p1(p1_x, p1_y), p2(p2_x, p2_y), q1(q1_x, q1_y), q2(q2_x, q2_y);
    // One direction is not enough: the line through (0, 0) and (1, 0) splits the segment from (5,
    // -1) to (5, 1), yet the two never meet. Segments on one line give 0 throughout and pass both
    // tests.
    return isSplit(p1, p2, q1, q2) && isSplit(q1, q2, p1, p2);
}

// Limits the distance from the start, then asks for a place exactly on the line, so a point that
// rounding has moved off it does not count. On a segment from (0, 0) to (4, 0), the point (-3, 0)
// passes with 9 <= 16 and (5, 0) fails with 25.
bool IntersectLinePoint(float lx1, float ly1, float lx2, float ly2, float px, float py) noexcept {
    return GetDistanceSquare(lx1, ly1, px, py) <= GetDistanceSquare(lx1, ly1, lx2, ly2) &&
           CollisionMath::PointOnLineLeft({lx1, ly1}, {lx2, ly2}, {px, py}) == 0;
}

PointOnLineResult PointOnLine(float x0, float y0, float x1, float y1, float x2, float y2) noexcept {
    return CollisionMath::PointOnLine({x0, y0}, {x1, y1}, {x2, y2});
}

bool IntersectLineRound(float lx1, float ly1, float lx2, float ly2, float cx, float cy,
                        float radius) noexcept {
    return CollisionMath::CircleLineCollide({cx, cy}, radius, {lx1, ly1}, {lx2, ly2});
}

bool IntersectFanRound(float sx, float sy, float sr, float dx, float dy, float dr, float startAngle,
                       float endAngle) noexcept {
    const float reach = sr + dr;
    if (GetDistanceSquare(sx, sy, dx, dy) > reach * reach) return false;
    // With the distance already known to be in reach, a centre within the angles is a hit. The
    // call may also move endAngle on by a full turn, which leaves the sine and cosine used below
    // the same.
    if (IsInFanRange(GetDegree(sx, sy, dx, dy), startAngle, endAngle)) return true;
    // A centre outside the angles is nearest to the fan at one of its two straight edges, so the
    // arc needs no test.
    const auto meetsEdge = [=](float angle) {
        return IntersectLineRound(sx, sy, sx + sr * static_cast<float>(Trigonometry::Cos(angle)),
                                  sy + sr * static_cast<float>(Trigonometry::Sin(angle)), dx, dy, dr);
    };
    return meetsEdge(startAngle) || meetsEdge(endAngle);
}

// Moves the strip's half width over to the circle, which leaves a circle of radius r + line_r
// against the bare centre line.
bool IntersectRoundStripCapsule(float cx, float cy, float r, float lx1, float ly1, float lx2, float ly2,
                                float line_r) noexcept {
    return IntersectLineRound(lx1, ly1, lx2, ly2, cx, cy, r + line_r);
}

bool IntersectRoundStripWidth(float cx, float cy, float r, float lx1, float ly1, float lx2, float ly2,
                              float line_r) noexcept {
    // The strip with round ends covers the one with flat ends, so a miss here is final. A hit may
    // still be due to a round end, which the polygon test then rules out.
    if (!IntersectRoundStripCapsule(cx, cy, r, lx1, ly1, lx2, ly2, line_r)) return false;
    std::array<Vector2, 4> corners;
    ToStripWidthPolygon(corners, lx1, ly1, lx2, ly2, line_r);
    return IntersectRoundPolygon(cx, cy, r, corners);
}

bool IntersectRectStripWidth(float sx1, float sy1, float sx2, float sy2, float lx1, float ly1, float lx2,
                             float ly2, float line_r) noexcept {
    float minX, minY, maxX, maxY;
    NormalRect(lx1, ly1, lx2, ly2, minX, minY, maxX, maxY);
    if (!IntersectRect(minX, minY, maxX, maxY, sx1, sy1, sx2, sy2)) return false;
    std::array<Vector2, 4> c;
    ToStripWidthPolygon(c, lx1, ly1, lx2, ly2, line_r);
    for (std::size_t i = 0; i < c.size(); ++i) {
        // The remainder joins the last corner to the first: after index 3 comes 0.
        const Vector2& next = c[(i + 1) % c.size()];
        if (IntersectRectLine(sx1, sy1, sx2, sy2, c[i].X, c[i].Y, next.X, next.Y)) return true;
    }
    return false;
}

bool IntersectRectStripWidthW(float sx, float sy, float sw, float sh, float lx1, float ly1, float lx2,
                              float ly2, float line_r) noexcept {
    return IntersectRectStripWidth(sx, sy, sx + sw, sy + sh, lx1, ly1, lx2, ly2, line_r);
}

bool IntersectRoundPolygon(float cx, float cy, float r, std::span<const Vector2> list) {
    if (list.empty()) throw std::out_of_range("list");
    // A single corner would form an edge of length 0, which never meets a circle, so it is tested
    // as a point.
    if (list.size() == 1) return IncludeRoundPoint(cx, cy, r, list[0].X, list[0].Y);
    const Vector2 center(cx, cy);
    // Needed for a circle that lies wholly inside the polygon and reaches none of its edges.
    if (CollisionMath::PointInPolygon(center, list)) return true;
    for (std::size_t i = 0; i < list.size(); ++i) {
        if (CollisionMath::CircleLineCollide(center, r, list[i], list[(i + 1) % list.size()])) return true;
    }
    return false;
}

bool IntersectRectPolygon(float sx1, float sy1, float sx2, float sy2, std::span<const Vector2> list) {
    if (list.empty()) throw std::out_of_range("list");
    if (list.size() == 1) return IncludeRectPoint(sx1, sy1, sx2, sy2, list[0].X, list[0].Y);
    // Catches a rectangle wholly inside the polygon, where no edges meet. From 2 to 6, the middle
    // is (6 - 2) * 0.5 + 2 = 4.
    if (IncludePolygonPoint(list, (sx2 - sx1) * 0.5f + sx1, (sy2 - sy1) * 0.5f + sy1)) return true;
    const auto meetsEdge = [=](const Vector2& a, const Vector2& b) {
        return IntersectRectLine(sx1, sy1, sx2, sy2, a.X, a.Y, b.X, b.Y);
    };
    // The closing edge, which the loop below leaves out.
    if (meetsEdge(list.front(), list.back())) return true;
    for (std::size_t i = 0; i + 1 < list.size(); ++i) {
        if (meetsEdge(list[i], list[i + 1])) return true;
    }
    return false;
}

bool IntersectRectTriangle(const Vector2& min, const Vector2& max, const Vector2& t1, const Vector2& t2,
                           const Vector2& t3) noexcept {
    // The array lives until the call returns, which is as long as the span needs it. Three corners
    // never raise the exception for an empty polygon, so noexcept holds.
    return IntersectRectPolygon(min.X, min.Y, max.X, max.Y, std::array{t1, t2, t3});
}

bool IsInFanRange(float direction, float& startAngle, float& endAngle) noexcept {
    direction = OpitimizeRadians(direction);
    startAngle = OpitimizeRadians(startAngle);
    endAngle = OpitimizeRadians(endAngle);
    if (endAngle < startAngle) {
        // Has to come before endAngle grows. For a fan from 5.5 to 0.5, direction 0.2 becomes
        // about 6.48 and lies below the new end of about 6.78, while direction 6 stays as it is
        // and fits, too. Compared with the grown end, 6 would be moved out of the range.
        if (direction < endAngle) direction += PI_MUL_2;
        endAngle += PI_MUL_2;
    }
    return IsIncludeEqual(direction, startAngle, endAngle);
}

void ToStripWidthPolygon(std::span<Vector2, 4> ret, float lx1, float ly1, float lx2, float ly2,
                         float line_r) noexcept {
    std::ranges::copy(
        CollisionMath::StripCorners({lx1, ly1}, {lx2, ly2}, GetDegree(lx2, ly2, lx1, ly1), line_r),
        ret.begin());
}

void ToBoundingBox(std::span<const Vector2> list, Vector2& min, Vector2& max) noexcept {
    // Starts with the bounds the wrong way round, so that the first point replaces them. It takes
    // lowest() for the maximum, since min() is the smallest positive float and would hide negative
    // coordinates.
    min = Vector2(std::numeric_limits<float>::max());
    max = Vector2(std::numeric_limits<float>::lowest());
    for (const Vector2& point : list) {
        // Four separate tests without else, because one point can set both the minimum and the
        // maximum, as the first one does.
        if (point.X < min.X) min.X = point.X;
        if (point.Y < min.Y) min.Y = point.Y;
        if (point.X > max.X) max.X = point.X;
        if (point.Y > max.Y) max.Y = point.Y;
    }
}

}  // namespace Varnis::CMath
