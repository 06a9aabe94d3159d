#pragma once

#include "framework/geometry/Point.h"

namespace Varnis::Geometry {

// The rectangle from (X, Y) up to, but without, (X + Width, Y + Height).
struct RectangleF {
    float X = 0;
    float Y = 0;
    float Width = 0;
    float Height = 0;

    constexpr RectangleF() = default;
    constexpr RectangleF(float x, float y, float width, float height)
        : X(x), Y(y), Width(width), Height(height) {}
    constexpr RectangleF(const Point& location, const Point& size)
        : RectangleF(static_cast<float>(location.X), static_cast<float>(location.Y),
                     static_cast<float>(size.X), static_cast<float>(size.Y)) {}

    static const RectangleF Empty;

    friend constexpr bool operator==(const RectangleF&, const RectangleF&) = default;
};

inline constexpr RectangleF RectangleF::Empty{0, 0, 0, 0};

}  // namespace Varnis::Geometry
