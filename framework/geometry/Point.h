/*
 * Holds two 32-bit integers, which Rectangle takes as a position or as a size.
 */
#pragma once

#include <cstdint>

namespace Varnis::Geometry {

struct Point {
    std::int32_t X = 0;
    std::int32_t Y = 0;

    constexpr Point() = default;
    constexpr Point(std::int32_t x, std::int32_t y) : X(x), Y(y) {}
    // Explicit, so that a lone integer does not silently become a point.
    explicit constexpr Point(std::int32_t value) : X(value), Y(value) {}

    static const Point Zero;

    friend constexpr bool operator==(const Point&, const Point&) = default;
};

inline constexpr Point Point::Zero{0, 0};

}  // namespace Varnis::Geometry
