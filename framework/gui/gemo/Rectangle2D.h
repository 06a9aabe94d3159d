#pragma once

#include <string>

#include "base/geometry/Rectangle.h"

namespace Varnis::GUI::Gemo {

// A rectangle on the screen. Its left and top edges belong to it, its right and bottom edges do not. For a
// point, a rectangle with a width below 0 contains everything to its right, and one with a height below 0
// everything below.
struct TRectangle2D {
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;

    constexpr TRectangle2D() = default;
    constexpr TRectangle2D(float x, float y, float width, float height)
        : x(x), y(y), width(width), height(height) {}
    // At the origin.
    constexpr TRectangle2D(float width, float height) : TRectangle2D(0, 0, width, height) {}

    constexpr float Right() const { return x + width; }
    constexpr float Bottom() const { return y + height; }
    constexpr void setBounds(const TRectangle2D& r) { setBounds(r.x, r.y, r.width, r.height); }
    constexpr void setBounds(float newX, float newY, float newWidth, float newHeight) {
        x = newX, y = newY, width = newWidth, height = newHeight;
    }
    constexpr bool isEmpty() const { return width <= 0 || height <= 0; }

    bool contains(float X, float Y) const;
    bool inside(float X, float Y) const { return contains(X, Y); }
    bool contains(float X, float Y, float W, float H) const;
    bool contains(const TRectangle2D& r) const { return contains(r.x, r.y, r.width, r.height); }

    // Whether the rectangles overlap; touching is not enough.
    bool floatersects(const TRectangle2D& r) const;
    // The common part of both rectangles. Its width or height is below 0 if they are apart.
    TRectangle2D floatersection(float x, float y, float w, float h) const;
    TRectangle2D floatersection(const TRectangle2D& r) const {
        return floatersection(r.x, r.y, r.width, r.height);
    }
    TRectangle2D createfloatersection(const TRectangle2D& r) const { return floatersection(r); }
    // The smallest rectangle around both.
    TRectangle2D createUnion(const TRectangle2D& r) const;
    TRectangle2D union_(const TRectangle2D& r) const { return createUnion(r); }

    constexpr bool Equals(const TRectangle2D& r) const { return *this == r; }
    friend constexpr bool operator==(const TRectangle2D&, const TRectangle2D&) = default;

    // Whether two rectangles, or a rectangle and a point, meet. All edges belong to the rectangles.
    static bool IntersectRectWH(float sx1, float sy1, float sw, float sh, float dx1, float dy1, float dw,
                                float dh);
    static bool IncludeRectPointWH(float sx1, float sy1, float sw, float sh, float dx, float dy);
};

// The same with conversions from other rectangles, and a text form.
struct Rectangle2D : TRectangle2D {
    using TRectangle2D::TRectangle2D;
    constexpr Rectangle2D(const TRectangle2D& r) : TRectangle2D(r) {}
    constexpr Rectangle2D(const Geometry::RectangleF& r) : TRectangle2D(r.X, r.Y, r.Width, r.Height) {}
    constexpr Rectangle2D(const Geometry::Rectangle& r) : TRectangle2D(r.x(), r.y(), r.width(), r.height()) {}

    Rectangle2D Clone() const { return *this; }
    // "Rectangle[x=1,y=2,width=3,height=4]"
    std::string ToString() const;
};

}  // namespace Varnis::GUI::Gemo
