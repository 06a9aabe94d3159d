#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <optional>

namespace Varnis::Geometry {

struct Vector3;

// Functions of single numbers, from which VectorFunctions makes those of vectors. Angles are in radians.
namespace MathHelper {

inline constexpr float E = 2.7182817f;
inline constexpr float Log10E = 0.4342945f;
inline constexpr float Log2E = 1.442695f;
inline constexpr float Pi = 3.1415927f;
inline constexpr float PiOver2 = 1.5707964f;
inline constexpr float PiOver4 = 0.7853982f;
inline constexpr float TwoPi = 6.2831855f;

template <class T>
concept FloatOrInt = std::same_as<T, float> || std::same_as<T, std::int32_t>;

// When either value is NaN, Min and Max return the second one.
template <FloatOrInt T>
constexpr T Min(T value1, T value2) noexcept {
    return value1 < value2 ? value1 : value2;
}
template <FloatOrInt T>
constexpr T Max(T value1, T value2) noexcept {
    return value1 > value2 ? value1 : value2;
}
// When min > max the result is min.
template <FloatOrInt T>
constexpr T Clamp(T value, T min, T max) noexcept {
    return Max(Min(value, max), min);
}

inline float Distance(float value1, float value2) noexcept {
    return std::fabs(value1 - value2);
}

// An amount outside of 0..1 leads on beyond the values. This holds for the next three functions, too.
constexpr float Lerp(float value1, float value2, float amount) noexcept {
    return (value2 - value1) * amount + value1;
}
constexpr float Barycentric(float value1, float value2, float value3, float amount1, float amount2) noexcept {
    return value1 + (value2 - value1) * amount1 + (value3 - value1) * amount2;
}
// A smooth curve through four values: `amount` leads from the second to the third.
constexpr float CatmullRom(float value1, float value2, float value3, float value4, float amount) noexcept {
    const double a = value1, b = value2, c = value3, d = value4;
    const float squared = amount * amount;
    const double cubed = static_cast<double>(amount) * squared;
    return static_cast<float>(0.5 *
                              (2 * b + static_cast<double>((value3 - value1) * amount) +
                               (2 * a - 5 * b + 4 * c - d) * squared + (3 * b - a - 3 * c + d) * cubed));
}
// A curve from one value to the other, with the given slopes at both. It meets both values exactly.
constexpr float Hermite(float value1, float tangent1, float value2, float tangent2, float amount) noexcept {
    if (amount == 0) return value1;
    if (amount == 1) return value2;
    const double a = value1, b = value2, s = tangent1, t = tangent2, x = amount;
    return static_cast<float>((2 * a - 2 * b + t + s) * (x * x * x) + (3 * b - 3 * a - 2 * s - t) * (x * x) +
                              s * x + a);
}
// Begins and ends slowly, and stays between both values.
constexpr float SmoothStep(float value1, float value2, float amount) noexcept {
    return Hermite(value1, 0, value2, 0, amount < 0 ? 0 : amount > 1 ? 1 : amount);
}

constexpr float ToDegrees(float radians) noexcept {
    return static_cast<float>(radians * 57.29577951308232);
}
constexpr float ToRadians(float degrees) noexcept {
    return static_cast<float>(degrees * 0.017453292519943295);
}
// The same direction, above -pi and up to pi.
float WrapAngle(float angle) noexcept;

constexpr bool IsPowerOfTwo(std::int32_t value) noexcept {
    return value > 0 && (value & (value - 1)) == 0;
}
bool IsNullOrNaN(const std::optional<Vector3>& v) noexcept;

}  // namespace MathHelper

}  // namespace Varnis::Geometry
