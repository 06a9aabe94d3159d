#pragma once

#include "base/geometry/CMath.h"
#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"

// Moves and turns points in place. Angles are in radians, from +X towards +Y; speeds are per second,
// intervals in milliseconds. Functions on a Vector3 leave Z alone, except MoveTo3D.
namespace Varnis::Geometry::VectorHelper {

// These functions of CMath.h also take vectors here.
using CMath::GetDegree;
using CMath::GetDistance;
using CMath::GetDistanceSquare;
inline float GetDistance(const Vector2& v1, const Vector2& v2) noexcept {
    return Vector2::Distance(v1, v2);
}
constexpr float GetDistanceSquare(const Vector2& v1, const Vector2& v2) noexcept {
    return Vector2::DistanceSquared(v1, v2);
}
inline float GetDegree(const Vector2& v) noexcept {
    return GetDegree(v.X, v.Y);
}
inline float GetDegree(const Vector2& a, const Vector2& b) noexcept {
    return GetDegree(a.X, a.Y, b.X, b.Y);
}

// -1, 0 or 1.
constexpr float GetDirection(float d) noexcept {
    return static_cast<float>(CMath::GetDirect(d));
}
constexpr float GetDistanceSpeedTime(float speedSec, float intervalMS) noexcept {
    return CMath::GetDistanceSpeedInTime(speedSec, intervalMS);
}

// Moves a point by a distance in a direction.
void MovePolar(float& x, float& y, float degree, float distance) noexcept;
void MovePolar(Vector2& v, float degree, float distance) noexcept;
void MovePolar(Vector3& v, float degree, float distance) noexcept;
// Moves a point as far as it gets with a speed in an interval.
void MovePolar(float& x, float& y, float degree, float speed, float intervalMS) noexcept;
void MovePolar(Vector2& v, float degree, float speedSec, float intervalMS) noexcept;

// Moves a point towards (dx, dy), and returns whether it has arrived. It arrives when both coordinates are
// nearer than `distance`, so a diagonal step may be longer. A move that does not arrive is turned by
// `angleOffset`.
bool MoveTo(float& x, float& y, float dx, float dy, float distance, float angleOffset = 0) noexcept;
bool MoveTo(Vector2& v, float dx, float dy, float distance, float angleOffset = 0) noexcept;
// Like MoveTo, on one axis.
bool MoveToX(Vector2& v, float x, float distance) noexcept;
bool MoveToY(Vector2& v, float y, float distance) noexcept;
// Like MoveTo, on a straight line in space. A target exactly `distance` away is reached.
bool MoveTo3D(Vector3& current, const Vector3& target, float distance) noexcept;

constexpr void Scale(float& x, float& y, float scaleX, float scaleY) noexcept {
    x *= scaleX;
    y *= scaleY;
}
constexpr void Scale(Vector2& v, float scaleX, float scaleY) noexcept {
    Scale(v.X, v.Y, scaleX, scaleY);
}
constexpr void Scale(Vector2& v, float scale) noexcept {
    Scale(v, scale, scale);
}

// Turns a point about the origin, or about another point.
void Rotate(float& x, float& y, float degree) noexcept;
void Rotate(Vector2& v, float degree) noexcept;
void Rotate(float& x, float& y, float px, float py, float degree) noexcept;
void Rotate(Vector2& v, float px, float py, float degree) noexcept;
void Rotate(Vector2& v, const Vector2& p0, float degree) noexcept;

constexpr Vector2 VectorAdd(const Vector2& a, const Vector2& b) noexcept {
    return a + b;
}
constexpr Vector2 vectorSub(const Vector2& a, const Vector2& b) noexcept {
    return a - b;
}
constexpr Vector2 VectorScale(const Vector2& a, float scale) noexcept {
    return a * scale;
}
constexpr float VectorDot(const Vector2& v1, const Vector2& v2) noexcept {
    return Vector2::Dot(v1, v2);
}
constexpr float VectorDot(float x1, float y1, float x2, float y2) noexcept {
    return Vector2::Dot({x1, y1}, {x2, y2});
}
// The point that MovePolar leads to.
Vector2 vectorAdd(Vector2 a, float degree, float distance) noexcept;
// The vector made longer by `distance`; the zero vector grows along +X.
Vector2 VectorAdd(const Vector2& a, float distance) noexcept;

}  // namespace Varnis::Geometry::VectorHelper
