/*
 * Keeps a rectangle of floats as a corner and a size, with the same half-open edges and the same
 * operations as Rectangle. The far edges are computed from corner and size on demand; Intersect
 * and Union work on edges and convert back. Fractions survive in Center, Inflate and Offset, where
 * the integer rectangle drops them. Sizes below 0 are not prevented.
 */
#pragma once

#include <cstdint>
#include <string>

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
    // Integers beyond 2^24 may be rounded here, since a float cannot hold all of them.
    constexpr RectangleF(const Point& location, const Point& size)
        : RectangleF(static_cast<float>(location.X), static_cast<float>(location.Y),
                     static_cast<float>(size.X), static_cast<float>(size.Y)) {}

    static const RectangleF Empty;

    constexpr float Left() const { return X; }
    constexpr float Top() const { return Y; }
    constexpr float Right() const { return X + Width; }
    constexpr float Bottom() const { return Y + Height; }
    constexpr Vector2 Location() const { return {X, Y}; }
    constexpr void SetLocation(const Vector2& value) { X = value.X, Y = value.Y; }
    constexpr Vector2 Size() const { return {Width, Height}; }
    constexpr void SetSize(const Vector2& value) { Width = value.X, Height = value.Y; }
    // Keeps the half: X = 1 and Width = 5 give 3.5.
    constexpr Vector2 Center() const { return {X + Width * 0.5f, Y + Height * 0.5f}; }
    // Compares exactly with four zeros, so a tiny width or a position other than the origin makes
    // this false.
    constexpr bool IsEmpty() const { return *this == Empty; }

    constexpr bool Contains(float x, float y) const {
        // A coordinate that is no number fails these comparisons and counts as outside.
        return X <= x && x < Right() && Y <= y && y < Bottom();
    }
    constexpr bool Contains(const Vector2& value) const { return Contains(value.X, value.Y); }
    // Its edges may be the same.
    constexpr bool Contains(const RectangleF& value) const {
        return X <= value.X && value.Right() <= Right() && Y <= value.Y && value.Bottom() <= Bottom();
    }
    // Sharing an edge is not enough.
    constexpr bool Intersects(const RectangleF& value) const {
        return value.X < Right() && X < value.Right() && value.Y < Bottom() && Y < value.Bottom();
    }
    template <class Other>
    constexpr void Contains(const Other& other, bool& result) const {
        result = Contains(other);
    }
    constexpr void Intersects(const RectangleF& value, bool& result) const { result = Intersects(value); }

    // Empty when they are apart.
    static constexpr RectangleF Intersect(const RectangleF& value1, const RectangleF& value2) {
        // Touching rectangles end here as well, and the position of the shared edge is lost, since
        // Empty lies at the origin.
        if (!value1.Intersects(value2)) return Empty;
        // The larger near edges form the corner: (0, 0, 10, 10) and (7.5, 4, 10, 10) give (7.5, 4)
        // with a size of 2.5 x 6.
        const Vector2 corner = Vector2::Max(value1.Location(), value2.Location());
        return {corner.X, corner.Y, MathHelper::Min(value1.Right(), value2.Right()) - corner.X,
                MathHelper::Min(value1.Bottom(), value2.Bottom()) - corner.Y};
    }
    // An empty one counts, too.
    static constexpr RectangleF Union(const RectangleF& value1, const RectangleF& value2) {
        // Starting a union from Empty draws in the origin; start from the first real rectangle to
        // avoid that.
        const Vector2 corner = Vector2::Min(value1.Location(), value2.Location());
        return {corner.X, corner.Y, MathHelper::Max(value1.Right(), value2.Right()) - corner.X,
                MathHelper::Max(value1.Bottom(), value2.Bottom()) - corner.Y};
    }
    static constexpr void Intersect(const RectangleF& value1, const RectangleF& value2, RectangleF& result) {
        result = Intersect(value1, value2);
    }
    static constexpr void Union(const RectangleF& value1, const RectangleF& value2, RectangleF& result) {
        result = Union(value1, value2);
    }

    // Each side moves by the amount, so the size changes by twice as much and the centre stays.
    // Negative amounts shrink: Width = 4 with -3 becomes -2, and such a rectangle contains no
    // point.
    constexpr void Inflate(float horizontalAmount, float verticalAmount) {
        *this = {X - horizontalAmount, Y - verticalAmount, Width + 2 * horizontalAmount,
                 Height + 2 * verticalAmount};
    }
    constexpr void Offset(float offsetX, float offsetY) { X += offsetX, Y += offsetY; }
    constexpr void Offset(const Vector2& amount) { Offset(amount.X, amount.Y); }
    constexpr void Offset(const Point& amount) { Offset(amount.ToVector2()); }

    // "{X:1 Y:2 Width:3 Height:4}"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;

    friend constexpr bool operator==(const RectangleF&, const RectangleF&) = default;
};

// Needs the complete type, hence its place after the struct.
inline constexpr RectangleF RectangleF::Empty{0, 0, 0, 0};

}  // namespace Varnis::Geometry
