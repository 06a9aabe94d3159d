#pragma once

#include <span>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/BoundingSphere.h"
#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"
#include "base/geometry/shapes/CollisionMath.h"

namespace Varnis::Geometry {
struct VoxelCylinder;
struct VoxelFan;
}  // namespace Varnis::Geometry

// Whether one plain shape holds another, or meets it. Borders belong to a shape, and nothing is tolerated
// beyond them.
//
//   point      px, py or dx, dy
//   Round      a circle: centre and radius
//   Rect       a rectangle: lowest and highest corner, which nothing puts in order
//   Rect...W   a rectangle: lowest corner, width and height
//   Ellipse    centre, and radii along the axes
//   Fan        part of a circle: from startAngle towards +Y up to endAngle, across angle 0 if need be
//   Line       a segment: its two ends
//   StripWidth a segment and half its width; the ends are flat
//   Polygon    its corners in order, either way round; the last joins the first
namespace Varnis::CMath {

using PointOnLineResult = Geometry::CollisionMath::PointOnLineResult;

// ---- the first shape holds the second

bool IncludeRoundPoint(float sx, float sy, float sr, float px, float py) noexcept;
// Only tests whether the circles meet, as IntersectRound does.
bool IncludeRoundRound(float sx, float sy, float sr, float dx, float dy, float dr) noexcept;
bool IncludeRoundRect(float sx, float sy, float sr, float dx1, float dy1, float dx2, float dy2) noexcept;
bool IncludeSphere(float px, float py, float pz, float sx, float sy, float sz, float sr) noexcept;
bool IncludeRectPoint(float sx1, float sy1, float sx2, float sy2, float dx, float dy) noexcept;
bool IncludeRectPointW(float sx1, float sy1, float sw, float sh, float dx, float dy) noexcept;
bool IncludeRectRect(float sx1, float sy1, float sx2, float sy2, float dx1, float dy1, float dx2,
                     float dy2) noexcept;
bool IncludeRectRectW(float sx1, float sy1, float sw, float sh, float dx1, float dy1, float dw,
                      float dh) noexcept;
bool IncludeFanPoint(float sx, float sy, float sr, float dx, float dy, float startAngle,
                     float endAngle) noexcept;
bool IncludeEllipsePoint(float x0, float y0, float rx, float ry, float dx, float dy) noexcept;
bool IncludeEllipseRect(float x0, float y0, float rx, float ry, float dx1, float dy1, float dx2,
                        float dy2) noexcept;
bool IncludeStripWidthPoint(float lx1, float ly1, float lx2, float ly2, float line_r, float dx,
                            float dy) noexcept;
bool IncludePolygonPoint(std::span<const Geometry::Vector2> list, float dx, float dy) noexcept;
bool IncludePolygonRect(std::span<const Geometry::Vector2> list, float dx1, float dy1, float dx2,
                        float dy2) noexcept;

bool Include3D(const Geometry::VoxelCylinder& shape, const Geometry::Vector3& o) noexcept;
bool Include3D(const Geometry::VoxelFan& shape, const Geometry::Vector3& o) noexcept;
bool Include3D(const Geometry::BoundingBox& shape, const Geometry::Vector3& o) noexcept;
bool Include3D(const Geometry::BoundingSphere& shape, const Geometry::Vector3& o) noexcept;

// ---- the shapes meet

bool IntersectRound(float sx, float sy, float sr, float dx, float dy, float dr) noexcept;
bool IntersectSphere(float sx, float sy, float sz, float sr, float ox, float oy, float oz,
                     float or_) noexcept;
bool Intersects3D(const Geometry::Vector3& p1, const Geometry::Vector3& p2, float distance) noexcept;
bool Intersects3D(const Geometry::Vector3& p1, float r1, const Geometry::Vector3& p2, float r2) noexcept;

bool IntersectRect(float sx1, float sy1, float sx2, float sy2, float dx1, float dy1, float dx2,
                   float dy2) noexcept;
bool IntersectRectW(float sx1, float sy1, float sw, float sh, float dx1, float dy1, float dw,
                    float dh) noexcept;

// An ellipse with one radius of 0 is endless along the other axis. With both 0, it meets every rectangle.
bool IntersectRectEllipse(float xmin, float ymin, float xmax, float ymax, float x0, float y0, float rx,
                          float ry) noexcept;
bool IntersectRectEllipseW(float sx, float sy, float sw, float sh, float x0, float y0, float rx,
                           float ry) noexcept;
bool IntersectRectRound(float sx, float sy, float dx, float dy, float cx, float cy, float r) noexcept;
bool IntersectRectRoundW(float sx, float sy, float sw, float sh, float cx, float cy, float r) noexcept;

// Whether the segment meets an edge; one wholly inside the rectangle does not.
bool IntersectRectLine(float sx1, float sy1, float sx2, float sy2, float lx1, float ly1, float lx2,
                       float ly2) noexcept;
bool IntersectRectLineW(float sx, float sy, float sw, float sh, float lx1, float ly1, float lx2,
                        float ly2) noexcept;

// Segments on one line always count as meeting, even when they are apart. With ignore_touch they never do,
// and neither do segments that only touch.
bool IntersectLine(float p1_x, float p1_y, float p2_x, float p2_y, float q1_x, float q1_y, float q2_x,
                   float q2_y, bool ignore_touch = false) noexcept;
// Points behind the start count, too, up to the length of the segment.
bool IntersectLinePoint(float lx1, float ly1, float lx2, float ly2, float px, float py) noexcept;
// On which side of the way from the first point to the second the third lies.
PointOnLineResult PointOnLine(float x0, float y0, float x1, float y1, float x2, float y2) noexcept;
// A segment of length 0 never meets a circle.
bool IntersectLineRound(float lx1, float ly1, float lx2, float ly2, float cx, float cy,
                        float radius) noexcept;

bool IntersectFanRound(float sx, float sy, float sr, float dx, float dy, float dr, float startAngle,
                       float endAngle) noexcept;

// The strip has round ends here.
bool IntersectRoundStripCapsule(float cx, float cy, float r, float lx1, float ly1, float lx2, float ly2,
                                float line_r) noexcept;
bool IntersectRoundStripWidth(float cx, float cy, float r, float lx1, float ly1, float lx2, float ly2,
                              float line_r) noexcept;
// Whether an edge of the strip meets one of the rectangle, while the box around the segment alone meets it
// too.
bool IntersectRectStripWidth(float sx1, float sy1, float sx2, float sy2, float lx1, float ly1, float lx2,
                             float ly2, float line_r) noexcept;
bool IntersectRectStripWidthW(float sx, float sy, float sw, float sh, float lx1, float ly1, float lx2,
                              float ly2, float line_r) noexcept;

// An empty polygon raises std::out_of_range.
bool IntersectRoundPolygon(float cx, float cy, float r, std::span<const Geometry::Vector2> list);
// A polygon inside the rectangle counts only when it holds the rectangle's centre.
bool IntersectRectPolygon(float sx1, float sy1, float sx2, float sy2,
                          std::span<const Geometry::Vector2> list);
bool IntersectRectTriangle(const Geometry::Vector2& min, const Geometry::Vector2& max,
                           const Geometry::Vector2& t1, const Geometry::Vector2& t2,
                           const Geometry::Vector2& t3) noexcept;

// ---- what the shapes are made of

// Whether a direction lies in the range of a fan. Changes both ends: they are brought within one turn, and
// the end goes one turn further if the fan crosses angle 0.
bool IsInFanRange(float direction, float& startAngle, float& endAngle) noexcept;

// The corners of a strip, in order around it, beginning at the segment's first end.
void ToStripWidthPolygon(std::span<Geometry::Vector2, 4> ret, float lx1, float ly1, float lx2, float ly2,
                         float line_r) noexcept;

// The rectangle around points. Without any, min is the largest float and max the lowest.
void ToBoundingBox(std::span<const Geometry::Vector2> list, Geometry::Vector2& min,
                   Geometry::Vector2& max) noexcept;

}  // namespace Varnis::CMath
