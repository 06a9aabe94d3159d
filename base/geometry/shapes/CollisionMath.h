#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"

// Where lines, circles, polygons and spheres meet. Touching counts as meeting. Polygons list their corners in
// order, either way round; the last corner joins the first.
namespace Varnis::Geometry::CollisionMath {

struct CircleLineCollisionResult {
    bool Collision = false;
    // The point of the segment nearest to the circle's centre.
    Vector2 Point;
    // From Point towards the centre. After a collision it has length 1, or is NaN when the centre lies on the
    // segment.
    Vector2 Normal;
    // How deep the segment is in the circle.
    float Distance = 0;
};

enum class PointOnLineResult : std::uint8_t { Left, Right, Touch };

bool CircleCircleIntersect(const Vector2& center1, float radius1, const Vector2& center2,
                           float radius2) noexcept;

// Whether the segments a-b and c-d cross, and where; (0, 0) if they do not. Parallel segments never do.
bool LineLineIntersect(const Vector2& a, const Vector2& b, const Vector2& c, const Vector2& d,
                       Vector2& point) noexcept;
bool LineLineIntersect(const Vector2& a, const Vector2& b, const Vector2& c, const Vector2& d) noexcept;
// Like LineLineIntersect, for the endless lines through these points.
bool LineLineIntersectStraight(const Vector2& sp0, const Vector2& sp1, const Vector2& dp0, const Vector2& dp1,
                               Vector2& point) noexcept;

// The point nearest to pOut on an endless line: one through two points, or one through a point with the slope
// k.
void GetProjectivePoint(const Vector2& lineA, const Vector2& lineB, const Vector2& pOut,
                        Vector2& pProject) noexcept;
void GetProjectivePoint(const Vector2& pLine, double k, const Vector2& pOut, Vector2& pProject) noexcept;

// Whether a move crosses a border. If so, `touch` is where the move ends when it slides along the border: the
// point of the border's line nearest to `to`.
bool MoveToLineBorder(Vector2 from, Vector2 to, const Vector2& lineA, const Vector2& lineB,
                      Vector2& touch) noexcept;
// The first edge in the list that the move crosses counts, not the nearest. Two points make one edge, fewer
// none.
bool MoveToPolyBorder(Vector2 from, Vector2 to, std::span<const Vector2> polygon, Vector2& touch) noexcept;

// A segment of length 0 never meets a circle, and leaves `result` as it was.
bool CircleLineCollide(const Vector2& center, float radius, const Vector2& lineStart, const Vector2& lineEnd,
                       CircleLineCollisionResult& result) noexcept;
bool CircleLineCollide(const Vector2& center, float radius, const Vector2& lineStart,
                       const Vector2& lineEnd) noexcept;

// A point on an edge may count either way.
bool PointInPolygon(const Vector2& center, std::span<const Vector2> list) noexcept;

// Above 0 when p2 lies to the left of the way from p0 to p1, with +Y to the left of +X.
constexpr float PointOnLineLeft(const Vector2& p0, const Vector2& p1, const Vector2& p2) noexcept {
    return (p1.X - p0.X) * (p2.Y - p0.Y) - (p2.X - p0.X) * (p1.Y - p0.Y);
}
// With +Y downwards, as on a screen: Right where PointOnLineLeft is above 0.
constexpr PointOnLineResult PointOnLine(const Vector2& p0, const Vector2& p1, const Vector2& p2) noexcept {
    const float side = PointOnLineLeft(p0, p1, p2);
    if (side > 0) return PointOnLineResult::Right;
    return side < 0 ? PointOnLineResult::Left : PointOnLineResult::Touch;
}

Vector2 MoveToByRadians(const Vector2& p, float degree, float distance) noexcept;

// The corners of the strip around a segment, in order around it, beginning at `start`. `direction` is that of
// the segment, either way.
std::array<Vector2, 4> StripCorners(const Vector2& start, const Vector2& end, float direction,
                                    float halfWidth) noexcept;

bool SphereContainsPoint(const Vector3& center, float radius, const Vector3& point) noexcept;
bool SphereIntersectSphere(const Vector3& p1, float r1, const Vector3& p2, float r2) noexcept;

}  // namespace Varnis::Geometry::CollisionMath
