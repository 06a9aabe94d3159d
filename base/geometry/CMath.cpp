/*
 * Implements the rounding, root and angle functions that are not inline in the header. Directions
 * come from the two-argument GetDegree, and angles are brought into one turn by WithinOneTurn
 * before they are compared as ranges or differences. Functions that take Vector3 positions work on
 * X and Y alone.
 */
#include "base/geometry/CMath.h"

#include <cmath>
#include <initializer_list>
#include <numbers>

#include "base/geometry/numbers/Trigonometry.h"

namespace Varnis::CMath {

using Geometry::Vector2;
using Geometry::Vector3;

namespace {

// Cuts a quotient toward zero, and adds `step`. A quotient out of range stays at the end of the range.
std::int32_t TruncateAndStep(float quotient, std::int32_t step) {
    // The step is added as a double because a float would lose it in large quotients: -33554432 -
    // 1 is not a float.
    return TruncateTo<std::int32_t>(std::trunc(static_cast<double>(quotient)) + step);
}

// Most angles are a turn or two away. Without fmod, the loops would never end for an angle so large that one
// turn less is the same float.
float WithinOneTurn(float angle, float turn) {
    // fmod keeps the sign, so a negative remainder still needs the second loop.
    if (std::abs(angle) > 1000 * turn) angle = std::fmod(angle, turn);
    while (angle > turn) angle -= turn;
    while (angle < 0) angle += turn;
    // An angle equal to the turn passes both loops: 720 degrees ends as 360, but -360 as 0.
    return angle;
}

}  // namespace

// Digit by digit: two bits of the number make one of the root.
std::int32_t Sqrt(std::int32_t value) noexcept {
    std::int32_t root = 0;
    // For 10, the bits down to 16 do not fit; 4 leaves 6 with root 4, then 1 leaves 1 with root 3.
    // A negative value fails every comparison.
    for (std::int32_t bit = 1 << 20; bit != 0; bit >>= 2) {
        const bool isSet = value >= root + bit;
        if (isSet) value -= root + bit;
        root = (root >> 1) + (isSet ? bit : 0);
    }
    return root;
}

std::int32_t CycDiv(float value, float div) noexcept {
    // -7 / 2 is cut to -3 and stepped to -4; -6 / 2 has no remainder and stays -3.
    return TruncateAndStep(value / div, value < 0 && std::fmod(value, div) != 0 ? -1 : 0);
}

std::int32_t RoundMod(float value, float div) noexcept {
    // The sign is taken after truncation, so it is 0 between -1 and 1. 7.5 / 2 gives 3 + 1, but
    // 0.5 / 2 gives 0.
    const std::int32_t direct = GetDirect(TruncateTo<std::int32_t>(value));
    return TruncateAndStep(value / div, std::fmod(value, div) != 0 ? direct : 0);
}

std::int64_t NextPOT(std::int64_t value) noexcept {
    if (value <= 0) return 0;
    // Subtracting 1 first keeps a power of two as it is: 8 becomes 7, then 8 again. 5 becomes 4,
    // is filled up to 7 and gives 8.
    std::int64_t ones = value - 1;
    for (const int shift : {1, 2, 4, 8, 16}) ones |= ones >> shift;
    return ones + 1;
}

float GetDegree(float dx, float dy) noexcept {
    return static_cast<float>(Trigonometry::Atan2(dy, dx));
}

float GetDegree(float x1, float y1, float x2, float y2) noexcept {
    return GetDegree(x2 - x1, y2 - y1);
}

float GetDegree(float x1, float y1, float x2, float y2, float x3, float y3) noexcept {
    // The difference is not wrapped: directions of 3 and -3 give 6 or -6, not 0.28.
    return GetDegree(x1, y1, x3, y3) - GetDegree(x1, y1, x2, y2);
}

float GetDirection(const Vector3& posPoint, const Vector3& posTarget) noexcept {
    return GetDegree(posPoint.X, posPoint.Y, posTarget.X, posTarget.Y);
}

float OpitimizeAngles(float angles) noexcept {
    return WithinOneTurn(angles, ANGLES_360);
}

float OpitimizeRadians(float radians) noexcept {
    return WithinOneTurn(radians, RADIANS_360);
}

bool RadiansInRange(float radians, float startRadians, float lengthRadians) noexcept {
    const float direction = OpitimizeRadians(radians);
    const float start = OpitimizeRadians(startRadians);
    // The end is not wrapped: a range from 6 with length 1 does not include 0.5.
    return start <= direction && direction <= start + lengthRadians;
}

float GetMinRadians(float srcRadian, float dstRadian) noexcept {
    const float angle = std::abs(OpitimizeRadians(srcRadian) - OpitimizeRadians(dstRadian));
    // Past half a turn the other way round is shorter: 0.1 and 6.2 differ by 6.1, which gives
    // about 0.18.
    return angle > PI_F ? PI_MUL_2 - angle : angle;
}

float GetIncludedAngle(const Vector3& posCenter, const Vector3& posA, const Vector3& posB) noexcept {
    const Vector2 a = posA - posCenter;
    const Vector2 b = posB - posCenter;
    const auto length = [](const Vector2& v) {
        const double x = v.X;
        const double y = v.Y;
        return std::sqrt(x * x + y * y);
    };
    // For points on one line, rounding can lift the cosine above 1.
    const double cosine = Clamp(Vector2::Dot(a, b) / (length(a) * length(b)), -1.0, 1.0);
    // A point at posCenter makes the cosine 0 / 0, and Clamp passes the NaN on.
    return static_cast<float>(Trigonometry::Acos(cosine) * 180 / std::numbers::pi);
}

float GetIncludedAngle(const Vector3& posA, float directA, const Vector3& posB) noexcept {
    // Both directions lie within pi of 0, so the difference is at most one turn and a single fold
    // is enough.
    const float angle = std::abs(directA - GetDirection(posA, posB));
    return (angle > PI_F ? PI_MUL_2 - angle : angle) / PI_F * 180;
}

float GetVerticalLength(const Vector3& posCenter, const Vector3& posA, const Vector3& posB) noexcept {
    // The angle is taken at posA, where the line to posCenter is the hypotenuse. With posA at (0,
    // 0), posB at (4, 0) and posCenter at (3, 4), the sine 0.8 times 5 gives 4.
    const float angle = AngleToRadian(GetIncludedAngle(posA, posCenter, posB));
    return static_cast<float>(Trigonometry::Sin(angle)) * Vector2::Distance(posA, posCenter);
}

Vector2 PointOnCycle(const Vector2& center, float r, float turn) noexcept {
    // A turn of 0.25 becomes pi / 2, which puts the point r above the centre in Y, up to rounding.
    const float angle = turn * PI_MUL_2;
    return center + r * Vector2(static_cast<float>(Trigonometry::Cos(angle)),
                                static_cast<float>(Trigonometry::Sin(angle)));
}

}  // namespace Varnis::CMath
