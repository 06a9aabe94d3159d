/*
 * Holds a pair of 32-bit integers with element-by-element arithmetic and exact comparison. Each
 * operator returns a new point, and ToVector2 leads over to float geometry.
 */
#pragma once

#include <cstdint>
#include <string>

#include "base/geometry/Vector2.h"
#include "base/geometry/numbers/Numbers.h"

namespace Varnis::Geometry {

struct Point {
    std::int32_t X = 0;
    std::int32_t Y = 0;

    constexpr Point() = default;
    constexpr Point(std::int32_t x, std::int32_t y) : X(x), Y(y) {}
    // Explicit, so that a lone integer does not silently turn into a point.
    explicit constexpr Point(std::int32_t value) : X(value), Y(value) {}

    static const Point Zero;

    // Floats hold whole numbers exactly up to 16777216; larger coordinates may be rounded.
    constexpr Vector2 ToVector2() const { return {static_cast<float>(X), static_cast<float>(Y)}; }

    // "{X:1 Y:2}"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;

    friend constexpr bool operator==(const Point&, const Point&) = default;
    // Sums, differences and products must fit into 32 bits, because signed overflow is undefined.
    friend constexpr Point operator+(const Point& a, const Point& b) { return {a.X + b.X, a.Y + b.Y}; }
    friend constexpr Point operator-(const Point& a, const Point& b) { return {a.X - b.X, a.Y - b.Y}; }
    friend constexpr Point operator*(const Point& a, const Point& b) { return {a.X * b.X, a.Y * b.Y}; }
    // Rounds toward zero; anything divided by 0 is 0.
    friend constexpr Point operator/(const Point& a, const Point& b) {
        return {Varnis::Divide(a.X, b.X), Varnis::Divide(a.Y, b.Y)};
    }
};

// Defined out here because Point is still incomplete inside its own body.
inline constexpr Point Point::Zero{0, 0};

}  // namespace Varnis::Geometry
