#pragma once

#include "base/geometry/VectorHelper.h"
#include "framework/gui/gemo/Points.h"

// Moves and turns points in place, as VectorHelper does. Angles are in radians, from +X towards +Y, even
// where a parameter is called degree. Speeds are per second.
namespace Varnis::GUI::Gemo::MathVector {

namespace Helper = Geometry::VectorHelper;

inline float getDistance(float speed, float interval_ms) {
    return Helper::GetDistanceSpeedTime(speed, interval_ms);
}
inline float getDistance(const Point2D& v) {
    return v.Length();
}
inline float getDistance(float x1, float y1, float x2, float y2) {
    return Helper::GetDistance(x1, y1, x2, y2);
}
inline float getDegree(float dx, float dy) {
    return Helper::GetDegree(dx, dy);
}
inline float getDegree(const Point2D& v) {
    return getDegree(v.x, v.y);
}

inline void move(Point2D& v, float dx, float dy) {
    v.x += dx;
    v.y += dy;
}
inline void movePolar(Point2D& v, float degree, float distance) {
    Helper::MovePolar(v.x, v.y, degree, distance);
}
inline void movePolar(Point2D& v, float degree, float speed, float interval_ms) {
    Helper::MovePolar(v.x, v.y, degree, speed, interval_ms);
}
// True if the point has arrived, which it does once both coordinates are nearer than `distance`.
inline bool moveTo(Point2D& v, float x, float y, float distance) {
    return Helper::MoveTo(v.x, v.y, x, y, distance);
}
inline bool moveToX(Point2D& v, float x, float distance) {
    Geometry::Vector2 place(v.x, v.y);
    const bool isThere = Helper::MoveToX(place, x, distance);
    v.x = place.X;
    return isThere;
}
inline bool moveToY(Point2D& v, float y, float distance) {
    Geometry::Vector2 place(v.x, v.y);
    const bool isThere = Helper::MoveToY(place, y, distance);
    v.y = place.Y;
    return isThere;
}

inline void scale(Point2D& v, float scale_x, float scale_y) {
    Helper::Scale(v.x, v.y, scale_x, scale_y);
}
inline void scale(Point2D& v, float scale) {
    Helper::Scale(v.x, v.y, scale, scale);
}
inline void rotate(Point2D& v, float degree) {
    Helper::Rotate(v.x, v.y, degree);
}
inline void rotate(Point2D& v, float px, float py, float degree) {
    Helper::Rotate(v.x, v.y, px, py, degree);
}
inline void rotate(Point2D& v, const Point2D& p0, float degree) {
    rotate(v, p0.x, p0.y, degree);
}

constexpr Point2D vectorAdd(const Point2D& a, const Point2D& b) {
    return {a.x + b.x, a.y + b.y};
}
constexpr Point2D vectorSub(const Point2D& a, const Point2D& b) {
    return {a.x - b.x, a.y - b.y};
}
constexpr Point2D vectorScale(const Point2D& a, float scale) {
    return {a.x * scale, a.y * scale};
}
inline Point2D vectorAdd(Point2D a, float degree, float distance) {
    movePolar(a, degree, distance);
    return a;
}
// The vector `a`, made longer by `distance`.
inline Point2D vectorAdd(const Point2D& a, float distance) {
    return vectorAdd(a, getDegree(a), distance);
}

}  // namespace Varnis::GUI::Gemo::MathVector
