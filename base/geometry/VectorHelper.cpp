/*
 * Steps and turns work on coordinates passed by reference; the vector overloads hand in their own
 * fields, so the plane arithmetic is written once. The movers that return bool first test whether
 * the target is within reach and then land on it exactly; otherwise they move by the given
 * distance. They keep nothing between calls, so a caller repeats them until they return true.
 */
#include "base/geometry/VectorHelper.h"

#include <cmath>

#include "base/geometry/numbers/Trigonometry.h"

namespace Varnis::Geometry::VectorHelper {

namespace {

// From 0 to 8 with distance 4 the value goes to 4, then 8, and both calls return false, because a
// gap equal to the distance does not count as arrival. The third call returns true.
bool Approach(float& value, float target, float distance) {
    const float gap = target - value;
    if (distance > std::abs(gap)) {
        value = target;
        return true;
    }
    value += gap > 0 ? distance : -distance;
    return false;
}

}  // namespace

void MovePolar(float& x, float& y, float degree, float distance) noexcept {
    x += static_cast<float>(Trigonometry::Cos(degree) * distance);
    y += static_cast<float>(Trigonometry::Sin(degree) * distance);
}

void MovePolar(Vector2& v, float degree, float distance) noexcept {
    MovePolar(v.X, v.Y, degree, distance);
}

void MovePolar(Vector3& v, float degree, float distance) noexcept {
    MovePolar(v.X, v.Y, degree, distance);
}

void MovePolar(float& x, float& y, float degree, float speed, float intervalMS) noexcept {
    MovePolar(x, y, degree, GetDistanceSpeedTime(speed, intervalMS));
}

void MovePolar(Vector2& v, float degree, float speedSec, float intervalMS) noexcept {
    MovePolar(v.X, v.Y, degree, speedSec, intervalMS);
}

bool MoveTo(float& x, float& y, float dx, float dy, float distance, float angleOffset) noexcept {
    // With distance 5 and gaps of 4 and 4 the point jumps to the target, about 5.7 away.
    if (distance > std::abs(dx - x) && distance > std::abs(dy - y)) {
        x = dx;
        y = dy;
        return true;
    }
    MovePolar(x, y, GetDegree(x, y, dx, dy) + angleOffset, distance);
    return false;
}

bool MoveTo(Vector2& v, float dx, float dy, float distance, float angleOffset) noexcept {
    return MoveTo(v.X, v.Y, dx, dy, distance, angleOffset);
}

bool MoveToX(Vector2& v, float x, float distance) noexcept {
    return Approach(v.X, x, distance);
}

bool MoveToY(Vector2& v, float y, float distance) noexcept {
    return Approach(v.Y, y, distance);
}

bool MoveTo3D(Vector3& current, const Vector3& target, float distance) noexcept {
    const Vector3 way = target - current;
    const float length = way.Length();
    // For a distance of 0 or more, a length of 0 does not reach the division below.
    if (distance < length) {
        current = current + way / length * distance;
        return false;
    }
    current = target;
    return true;
}

void Rotate(float& x, float& y, float degree) noexcept {
    const double cosine = Trigonometry::Cos(degree);
    const double sine = Trigonometry::Sin(degree);
    // Both results are worked out before x or y changes, as each needs the old pair.
    const double turnedX = x * cosine - y * sine;
    const double turnedY = x * sine + y * cosine;
    x = static_cast<float>(turnedX);
    y = static_cast<float>(turnedY);
}

void Rotate(Vector2& v, float degree) noexcept {
    Rotate(v.X, v.Y, degree);
}

void Rotate(float& x, float& y, float px, float py, float degree) noexcept {
    x -= px;
    y -= py;
    Rotate(x, y, degree);
    x += px;
    y += py;
}

void Rotate(Vector2& v, float px, float py, float degree) noexcept {
    Rotate(v.X, v.Y, px, py, degree);
}

// p0 may be v itself, as its coordinates are passed on by value.
void Rotate(Vector2& v, const Vector2& p0, float degree) noexcept {
    Rotate(v, p0.X, p0.Y, degree);
}

Vector2 vectorAdd(Vector2 a, float degree, float distance) noexcept {
    MovePolar(a, degree, distance);
    return a;
}

// (3, 4) with distance 5 becomes (6, 8), up to rounding.
Vector2 VectorAdd(const Vector2& a, float distance) noexcept {
    return vectorAdd(a, GetDegree(a), distance);
}

}  // namespace Varnis::Geometry::VectorHelper
