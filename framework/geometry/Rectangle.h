#pragma once

#include <cstdint>

#include "framework/geometry/Point.h"

namespace Varnis::Geometry {

// The integer rectangle from (X, Y) up to, but without, (X + Width, Y + Height).
struct Rectangle {
    std::int32_t X = 0;
    std::int32_t Y = 0;
    std::int32_t Width = 0;
    std::int32_t Height = 0;

    constexpr Rectangle() = default;
    constexpr Rectangle(std::int32_t x, std::int32_t y, std::int32_t width, std::int32_t height)
        : X(x), Y(y), Width(width), Height(height) {}
    constexpr Rectangle(const Point& location, const Point& size)
        : Rectangle(location.X, location.Y, size.X, size.Y) {}

    static const Rectangle Empty;

    friend constexpr bool operator==(const Rectangle&, const Rectangle&) = default;
};

inline constexpr Rectangle Rectangle::Empty{0, 0, 0, 0};

}  // namespace Varnis::Geometry
