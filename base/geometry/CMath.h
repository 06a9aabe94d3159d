#pragma once

#include <concepts>
#include <cstdint>
#include <type_traits>

#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"
#include "base/geometry/numbers/Numbers.h"

// Numbers, distances, angles and random points. Whether shapes meet is tested in shapes/ShapeTests.h.
//
// Angles are in radians, from +X towards +Y, unless a comment says otherwise. Only X and Y of positions
// count. NaN as an argument gives NaN. An integer divided by 0 gives 0, with the dividend as the remainder.
namespace Varnis::CMath {

inline constexpr float PI_F = 3.1415927f;
inline constexpr float PI_FLOAT = PI_F;
inline constexpr float PI_DIV_180 = 0.017453292f;
inline constexpr float PI_DIV_2 = 1.5707964f;
inline constexpr float PI_MUL_2 = 6.2831855f;
inline constexpr float RADIANS_45 = 0.7853982f;
inline constexpr float RADIANS_90 = PI_DIV_2;
inline constexpr float RADIANS_180 = PI_F;
inline constexpr float RADIANS_360 = PI_MUL_2;
inline constexpr float ANGLES_45 = 45;
inline constexpr float ANGLES_90 = 90;
inline constexpr float ANGLES_180 = 180;
inline constexpr float ANGLES_360 = 360;

template <class T>
concept Number = std::is_arithmetic_v<T>;

// ---- numbers

// The whole part of the root, at most 2047; 0 for a negative number.
std::int32_t Sqrt(std::int32_t value) noexcept;

template <Number T>
constexpr T Min(T a, T b, std::same_as<T> auto... more) noexcept {
    T result = a < b || a != a ? a : b;
    ((result = Min(result, more)), ...);
    return result;
}
template <Number T>
constexpr T Max(T a, T b, std::same_as<T> auto... more) noexcept {
    T result = a > b || a != a ? a : b;
    ((result = Max(result, more)), ...);
    return result;
}

// Writes the smaller value to `min` and the larger one to `max`. Returns whether a > b.
template <class T>
constexpr bool MinMax(const T& a, const T& b, T& min, T& max) {
    const bool swapped = a > b;
    const T smaller = swapped ? b : a;
    max = swapped ? a : b;
    min = smaller;
    return swapped;
}

// Takes two opposite corners of a rectangle. Writes its lowest corner to (x1, y1) and its highest to (x2,
// y2).
template <Number T>
constexpr void NormalRect(T sx, T sy, T dx, T dy, T& x1, T& y1, T& x2, T& y2) noexcept {
    MinMax(sx, dx, x1, x2);
    MinMax(sy, dy, y1, y2);
}

// When min > max the result is min.
template <Number T>
constexpr T Clamp(T value, T min, T max) noexcept {
    return Max(min, Min(max, value));
}

// -1, 0 or 1.
constexpr std::int32_t GetDirect(Number auto value) noexcept {
    return (value > 0) - (value < 0);
}

// value + d, wrapped into [0, max).
constexpr std::int32_t CycNum(std::int32_t value, std::int32_t d, std::int32_t max) noexcept {
    std::int32_t sum = value + d;
    if (sum < 0) sum = Remainder(sum, max) + max;
    return Remainder(sum, max);
}
constexpr std::int32_t CycNum(std::int32_t value, std::int32_t max) noexcept {
    return CycNum(value, 0, max);
}

// The quotient, rounded down.
constexpr std::int32_t CycDiv(std::int32_t value, std::int32_t div) noexcept {
    return Divide(value, div) - (value < 0 && Remainder(value, div) != 0);
}
std::int32_t CycDiv(float value, float div) noexcept;

// The quotient, rounded away from zero. Floats between -1 and 1 are rounded toward zero instead.
template <std::signed_integral T>
constexpr T RoundMod(T value, std::type_identity_t<T> div) noexcept {
    return Divide(value, div) + (Remainder(value, div) != 0 ? GetDirect(value) : 0);
}
std::int32_t RoundMod(float value, float div) noexcept;

// The multiple of `grid` next to a value, towards zero.
constexpr std::int32_t AlignTo(std::int32_t value, std::int32_t grid) noexcept {
    return Divide(value, grid) * grid;
}
constexpr float AlignTo(float value, float grid) noexcept {
    return static_cast<float>(TruncateTo<std::int32_t>(value / grid)) * grid;
}
// Half a cell above AlignTo.
constexpr std::int32_t AlignToCenter(std::int32_t value, std::int32_t grid) noexcept {
    return AlignTo(value, grid) + grid / 2;
}
constexpr float AlignToCenter(float value, float grid) noexcept {
    return AlignTo(value, grid) + grid * 0.5f;
}

// Where a value stands between two others: 0 at min, 1 at max, and less or more outside. RateToReal is the
// inverse.
constexpr float GetRate(float value, float min, float max) noexcept {
    return (value - min) / (max - min);
}
constexpr float RateToReal(float rate, float min, float max) noexcept {
    return (max - min) * rate + min;
}

// The smallest power of two that is not below a number up to 2^32; 0 for 0 and negative numbers.
std::int64_t NextPOT(std::int64_t value) noexcept;

template <Number T>
constexpr bool IsIncludeEqual(T value, T min, T max) noexcept {
    return min <= value && value <= max;
}
template <Number T>
constexpr bool IsInclude(T value, T min, T max) noexcept {
    return min < value && value < max;
}
template <Number T>
constexpr bool IsInRange(T value, T max) noexcept {
    return 0 <= value && value < max;
}

// Whether two ranges meet, given by their ends or by start and width.
template <Number T>
constexpr bool IsIntersect(T sx1, T sx2, T dx1, T dx2) noexcept {
    if (sx2 < dx1) return false;
    return sx1 <= dx2;
}
template <Number T>
constexpr bool IsIntersectW(T sx1, T sw, T dx1, T dw) noexcept {
    if (sx1 + sw < dx1) return false;
    return dx1 + dw >= sx1;
}

// ---- distances and speeds

constexpr float GetDistanceSpeedInTime(float speed, float intervalMS) noexcept {
    return intervalMS / 1000 * speed;
}
constexpr float GetSpeedDistance(std::int32_t timeMS, float speedSEC) noexcept {
    return static_cast<float>(timeMS) * speedSEC / 1000;
}
inline float GetDistance(float dx, float dy) noexcept {
    return Geometry::Vector2(dx, dy).Length();
}
inline float GetDistance(float x1, float y1, float x2, float y2) noexcept {
    return Geometry::Vector2::Distance({x1, y1}, {x2, y2});
}
constexpr float GetDistanceSquare(float x1, float y1, float x2, float y2) noexcept {
    return Geometry::Vector2::DistanceSquared({x1, y1}, {x2, y2});
}

// ---- angles

// The direction of (dx, dy), from -pi to pi.
float GetDegree(float dx, float dy) noexcept;
// The direction from the first point to the second.
float GetDegree(float x1, float y1, float x2, float y2) noexcept;
// The angle, seen from the first point, from the second point to the third: from -2 pi to 2 pi.
float GetDegree(float x1, float y1, float x2, float y2, float x3, float y3) noexcept;
float GetDirection(const Geometry::Vector3& posPoint, const Geometry::Vector3& posTarget) noexcept;

constexpr float AngleToRadian(float angle) noexcept {
    return angle * PI_DIV_180;
}
constexpr float ToPI(float angle) noexcept {
    return AngleToRadian(angle);
}
constexpr float RadianToAngle(float degree) noexcept {
    return degree / PI_DIV_180;
}
constexpr float To360(float degree) noexcept {
    return RadianToAngle(degree);
}

// The same direction within one turn, both ends included: from 0 to 360 degrees, or from 0 to 2 pi. An
// infinite angle gives NaN.
float OpitimizeAngles(float angles) noexcept;
float OpitimizeRadians(float radians) noexcept;

// Whether a direction lies in the range that begins at `startRadians`. The range ends at 2 pi at the latest.
bool RadiansInRange(float radians, float startRadians, float lengthRadians) noexcept;

// The smaller angle between two directions, from 0 to pi.
float GetMinRadians(float srcRadian, float dstRadian) noexcept;
inline float RadiansDistance(float radians, float startRadians) noexcept {
    return GetMinRadians(radians, startRadians);
}

// The angle at posCenter between the directions to two points, in degrees from 0 to 180. NaN when one of them
// lies at posCenter.
float GetIncludedAngle(const Geometry::Vector3& posCenter, const Geometry::Vector3& posA,
                       const Geometry::Vector3& posB) noexcept;
// The angle between the direction `directA`, which must lie between -pi and pi, and that from posA to posB,
// in degrees from 0 to 180.
float GetIncludedAngle(const Geometry::Vector3& posA, float directA, const Geometry::Vector3& posB) noexcept;

// The distance from posCenter to the line through two points. NaN when posA equals one of the other points.
float GetVerticalLength(const Geometry::Vector3& posCenter, const Geometry::Vector3& posA,
                        const Geometry::Vector3& posB) noexcept;

// ---- random points; the source has a NextDouble() from 0 up to, but without, 1

template <class Random>
float RandomRadians(Random& random) {
    return static_cast<float>(random.NextDouble() * PI_MUL_2);
}

// The point on a circle that lies `turn` whole turns away from +X.
Geometry::Vector2 PointOnCycle(const Geometry::Vector2& center, float r, float turn) noexcept;

// A random point in a circle. All distances from the centre are equally likely, so points are denser near the
// centre.
template <class Random>
void RandomPosInRound(Random& random, const Geometry::Vector2& v, float r, Geometry::Vector2& out) {
    const auto turn = static_cast<float>(random.NextDouble());
    const auto part = static_cast<float>(random.NextDouble());
    out = PointOnCycle(v, part * r, turn);
}
// A random point on the circle itself.
template <class Random>
void RandomPosInCycle(Random& random, const Geometry::Vector2& v, float r, Geometry::Vector2& out) {
    out = PointOnCycle(v, r, static_cast<float>(random.NextDouble()));
}

template <class Random>
void RandomPosInRound(Random& random, float x, float y, float r, float& outX, float& outY) {
    Geometry::Vector2 out;
    RandomPosInRound(random, {x, y}, r, out);
    outX = out.X;
    outY = out.Y;
}
template <class Random>
void RandomPosInCycle(Random& random, float x, float y, float r, float& outX, float& outY) {
    Geometry::Vector2 out;
    RandomPosInCycle(random, {x, y}, r, out);
    outX = out.X;
    outY = out.Y;
}

// These points have the Z of `v`.
template <class Random>
void RandomPosInRound(Random& random, const Geometry::Vector3& v, float r, Geometry::Vector3& out) {
    Geometry::Vector2 flat;
    RandomPosInRound(random, Geometry::Vector2(v), r, flat);
    out = {flat, v.Z};
}
template <class Random>
void RandomPosInCycle(Random& random, const Geometry::Vector3& v, float r, Geometry::Vector3& out) {
    Geometry::Vector2 flat;
    RandomPosInCycle(random, Geometry::Vector2(v), r, flat);
    out = {flat, v.Z};
}

}  // namespace Varnis::CMath
