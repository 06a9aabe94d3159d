#include <algorithm>
#include <type_traits>

#include "base/geometry/CMath.h"
#include "base/geometry/VectorHelper.h"
#include "base/geometry/numbers/Trigonometry.h"
#include "base/geometry/shapes/ShapeTests.h"
#include "zone/data/shapes/VisitShape.h"

namespace Orbel::Data::Misc {

using Geometry::Vector2;
namespace CMath = Varnis::CMath;
namespace CollisionMath = Geometry::CollisionMath;
namespace VectorHelper = Geometry::VectorHelper;

namespace {

// Pairs of shapes without a function here never meet.

bool Meet(const ShapeRect& a, const ShapeRect& b) {
    return CMath::IntersectRectW(a.x, a.y, a.w, a.h, b.x, b.y, b.w, b.h);
}
bool Meet(const ShapeRect& rect, const ShapeRound& round) {
    return CMath::IntersectRectRoundW(rect.x, rect.y, rect.w, rect.h, round.x, round.y, round.r);
}
bool Meet(const ShapeRect& rect, const ShapeEllipse& ellipse) {
    return CMath::IntersectRectEllipseW(rect.x, rect.y, rect.w, rect.h, ellipse.cx, ellipse.cy, ellipse.rx,
                                        ellipse.ry);
}
bool Meet(const ShapeRect& rect, const ShapeLine& line) {
    return CMath::IntersectRectLineW(rect.x, rect.y, rect.w, rect.h, line.sx, line.sy, line.dx, line.dy);
}
bool Meet(const ShapeRect& rect, const ShapeStripWidth& strip) {
    const auto corners = strip.ToPolyList();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector2& a = corners[i];
        const Vector2& b = corners[(i + 1) % corners.size()];
        if (Meet(rect, ShapeLine(a.X, a.Y, b.X, b.Y))) return true;
    }
    return false;
}
bool Meet(const ShapeRound& a, const ShapeRound& b) {
    return CMath::IntersectRound(a.x, a.y, a.r, b.x, b.y, b.r);
}
bool Meet(const ShapeRound& round, const ShapeLine& line) {
    return CMath::IntersectLineRound(line.sx, line.sy, line.dx, line.dy, round.x, round.y, round.r);
}
bool Meet(const ShapeRound& round, const ShapeStripWidth& strip) {
    return CMath::IntersectRoundStripWidth(round.x, round.y, round.r, strip.sx, strip.sy, strip.dx, strip.dy,
                                           strip.r_wide);
}
bool Meet(const ShapeLine& a, const ShapeLine& b) {
    return CMath::IntersectLine(a.sx, a.sy, a.dx, a.dy, b.sx, b.sy, b.dx, b.dy);
}

// A point inside a shape has entered it over an edge that may lie far behind. So many of its steps are
// followed back to find this edge.
constexpr float FarBack = 1000;

}  // namespace

bool IZoneShape::Touch(const IZoneShape& shape) const {
    return VisitShape(*this, [&]<class A>(const A& a) {
        return VisitShape(shape, [&]<class B>(const B& b) {
            if constexpr (std::is_same_v<B, ShapePoint>) {
                return a.Include(b.x, b.y);
            } else if constexpr (std::is_same_v<A, ShapePoint>) {
                return b.Include(a.x, a.y);
            } else if constexpr (requires { Meet(a, b); }) {
                return Meet(a, b);
            } else if constexpr (requires { Meet(b, a); }) {
                return Meet(b, a);
            } else {
                return false;
            }
        });
    });
}

// ---- Point

bool ShapePoint::MoveToBorder(Vector2& /*p*/, float /*addX*/, float /*addY*/, float /*minStep*/) const {
    return true;
}

// ---- Rectangle

bool ShapeRect::Include(float px, float py) const {
    return CMath::IncludeRectPointW(x, y, w, h, px, py);
}

bool ShapeRect::MoveToBorder(Vector2& p, float addX, float addY, float minStep) const {
    const Vector2 add(addX, addY);
    if (Include(p.X, p.Y)) {
        const Vector2 corners[] = {{x, y}, {x + w, y}, {x + w, y + h}, {x, y + h}};
        Vector2 touch;
        if (!CollisionMath::MoveToPolyBorder(p - add * FarBack, p + add, corners, touch)) return false;
        p = touch;
        return true;
    }
    // Whether the step along one axis is stopped.
    const auto isStopped = [&](float& place, float step, float low, float size) {
        if (step == 0) return false;
        place += step;
        if (!Include(p.X, p.Y)) return false;
        place = step > 0 ? low - minStep : low + size + minStep;
        return true;
    };
    const bool isStoppedX = isStopped(p.X, addX, x, w);
    const bool isStoppedY = isStopped(p.Y, addY, y, h);
    return !(isStoppedX && isStoppedY);
}

// ---- Circle

bool ShapeRound::Include(float px, float py) const {
    return CMath::IncludeRoundPoint(x, y, r, px, py);
}

bool ShapeRound::MoveToBorder(Vector2& p, float addX, float addY, float minStep) const {
    const float direction = VectorHelper::GetDegree(x, y, p.X + addX, p.Y + addY);
    p = CollisionMath::MoveToByRadians({x, y}, direction, r + minStep);
    return true;
}

// ---- Ellipse

bool ShapeEllipse::Include(float px, float py) const {
    return CMath::IncludeEllipsePoint(cx, cy, rx, ry, px, py);
}

bool ShapeEllipse::MoveToBorder(Vector2& p, float addX, float addY, float minStep) const {
    if (rx == ry) return ShapeRound(cx, cy, rx).MoveToBorder(p, addX, addY, minStep);
    const float direction = VectorHelper::GetDegree(cx, cy, p.X + addX, p.Y + addY);
    p = {static_cast<float>(cx + Varnis::Trigonometry::Cos(direction) * rx),
         static_cast<float>(cy + Varnis::Trigonometry::Sin(direction) * ry)};
    return true;
}

// ---- Line

bool ShapeLine::Include(float px, float py) const {
    // IntersectLinePoint also takes points behind the first end.
    return CMath::IntersectLinePoint(sx, sy, dx, dy, px, py) &&
           CMath::GetDistanceSquare(dx, dy, px, py) <= CMath::GetDistanceSquare(sx, sy, dx, dy);
}

bool ShapeLine::MoveToBorder(Vector2& p, float addX, float addY, float /*minStep*/) const {
    const Vector2 add(addX, addY);
    Vector2 touch;
    if (CollisionMath::MoveToLineBorder(p - add, p + add, {sx, sy}, {dx, dy}, touch)) p = touch;
    return true;
}

// ---- Strip

ShapeStripWidth::Corners ShapeStripWidth::ToPolyList() const {
    Corners corners;
    CMath::ToStripWidthPolygon(corners, sx, sy, dx, dy, r_wide);
    return corners;
}

bool ShapeStripWidth::Include(float px, float py) const {
    // Most points are far away, and computing the corners is expensive, so the bounds are checked first.
    const auto isNear = [this](float place, float a, float b) {
        return place >= std::min(a, b) - r_wide && place <= std::max(a, b) + r_wide;
    };
    return isNear(px, sx, dx) && isNear(py, sy, dy) && CMath::IncludePolygonPoint(ToPolyList(), px, py);
}

bool ShapeStripWidth::MoveToBorder(Vector2& p, float addX, float addY, float /*minStep*/) const {
    const Vector2 add(addX, addY);
    const Corners corners = ToPolyList();
    const bool isInside = CMath::IncludePolygonPoint(corners, p.X, p.Y);
    Vector2 touch;
    if (!CollisionMath::MoveToPolyBorder(p - add * (isInside ? FarBack : 1), p + add, corners, touch))
        return false;
    p = touch;
    return true;
}

}  // namespace Orbel::Data::Misc
