/*
 * Keeps an integer rectangle as a corner and a size, and derives the far edges from them on
 * demand. The tests, Intersect and Union all work on those edges, then turn the result back into
 * corner and size. Nothing enforces a Width or Height of at least 0, and the tests expect it.
 * Overloads with a result parameter forward to those that return a value.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>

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

    constexpr std::int32_t Left() const { return X; }
    constexpr std::int32_t Top() const { return Y; }
    // The first column outside: X = 2 and Width = 3 give 5, and 4 is the last column inside. The
    // sum must fit into 32 bits.
    constexpr std::int32_t Right() const { return X + Width; }
    constexpr std::int32_t Bottom() const { return Y + Height; }
    constexpr float x() const { return static_cast<float>(X); }
    constexpr float y() const { return static_cast<float>(Y); }
    constexpr float width() const { return static_cast<float>(Width); }
    constexpr float height() const { return static_cast<float>(Height); }
    constexpr Point Location() const { return {X, Y}; }
    // The size stays, so the right and bottom edges move along.
    constexpr void SetLocation(const Point& value) { X = value.X, Y = value.Y; }
    constexpr Point Size() const { return {Width, Height}; }
    constexpr void SetSize(const Point& value) { Width = value.X, Height = value.Y; }
    // Integer division drops the half: X = 1 and Width = 5 give 3.
    constexpr Point Center() const { return {X + Width / 2, Y + Height / 2}; }
    // True only when all four fields are 0. A rectangle at (3, 4) without width or height is not
    // empty in this sense, though it contains no point.
    constexpr bool IsEmpty() const { return *this == Empty; }

    constexpr bool Contains(std::int32_t x, std::int32_t y) const {
        return X <= x && x < Right() && Y <= y && y < Bottom();
    }
    constexpr bool Contains(float x, float y) const {
        // The edges become floats instead of the point becoming integers. Cutting -0.5 to 0 would
        // wrongly place it inside a rectangle that starts at 0.
        return static_cast<float>(X) <= x && x < static_cast<float>(Right()) && static_cast<float>(Y) <= y &&
               y < static_cast<float>(Bottom());
    }
    constexpr bool Contains(const Point& value) const { return Contains(value.X, value.Y); }
    constexpr bool Contains(const Vector2& value) const { return Contains(value.X, value.Y); }
    // Its edges may be the same.
    constexpr bool Contains(const Rectangle& value) const {
        return X <= value.X && value.Right() <= Right() && Y <= value.Y && value.Bottom() <= Bottom();
    }
    // Sharing an edge is not enough.
    constexpr bool Intersects(const Rectangle& value) const {
        // A rectangle of size 0 strictly inside another one passes this test, so Intersect then
        // returns it with its position rather than Empty.
        return value.X < Right() && X < value.Right() && value.Y < Bottom() && Y < value.Bottom();
    }
    template <class Other>
    constexpr void Contains(const Other& other, bool& result) const {
        result = Contains(other);
    }
    constexpr void Intersects(const Rectangle& value, bool& result) const { result = Intersects(value); }

    // Empty when they are apart.
    static constexpr Rectangle Intersect(const Rectangle& value1, const Rectangle& value2) {
        // Without this check, rectangles that are apart would get a negative width or height
        // below.
        if (!value1.Intersects(value2)) return Empty;
        const std::int32_t left = std::max(value1.X, value2.X), top = std::max(value1.Y, value2.Y);
        // (0, 0, 10, 10) and (6, 4, 10, 10) share the corner (6, 4) and the far edges 10 and 10,
        // which leaves a size of 4 x 6.
        return {left, top, std::min(value1.Right(), value2.Right()) - left,
                std::min(value1.Bottom(), value2.Bottom()) - top};
    }
    // An empty one counts, too.
    static constexpr Rectangle Union(const Rectangle& value1, const Rectangle& value2) {
        // Empty pulls the result to the origin: with (5, 5, 2, 2) it gives (0, 0, 7, 7).
        const std::int32_t left = std::min(value1.X, value2.X), top = std::min(value1.Y, value2.Y);
        return {left, top, std::max(value1.Right(), value2.Right()) - left,
                std::max(value1.Bottom(), value2.Bottom()) - top};
    }
    static constexpr void Intersect(const Rectangle& value1, const Rectangle& value2, Rectangle& result) {
        // The value is complete before it is assigned, so result may be one of the inputs.
        result = Intersect(value1, value2);
    }
    static constexpr void Union(const Rectangle& value1, const Rectangle& value2, Rectangle& result) {
        result = Union(value1, value2);
    }

    // These cut floats toward zero first.
    constexpr void Inflate(std::int32_t horizontalAmount, std::int32_t verticalAmount) {
        *this = {X - horizontalAmount, Y - verticalAmount, Width + 2 * horizontalAmount,
                 Height + 2 * verticalAmount};
    }
    // Amounts 1.9 and -1.9 count as 1 and -1: (10, 10, 4, 4) becomes (9, 11, 6, 2).
    constexpr void Inflate(float horizontalAmount, float verticalAmount) {
        Inflate(TruncateTo<std::int32_t>(horizontalAmount), TruncateTo<std::int32_t>(verticalAmount));
    }
    constexpr void Offset(std::int32_t offsetX, std::int32_t offsetY) { X += offsetX, Y += offsetY; }
    // The fraction is lost on each call, so repeated steps of 0.5 never move the rectangle.
    constexpr void Offset(float offsetX, float offsetY) {
        Offset(TruncateTo<std::int32_t>(offsetX), TruncateTo<std::int32_t>(offsetY));
    }
    constexpr void Offset(const Point& amount) { Offset(amount.X, amount.Y); }
    constexpr void Offset(const Vector2& amount) { Offset(amount.X, amount.Y); }

    // "{X:1 Y:2 Width:3 Height:4}"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;

    friend constexpr bool operator==(const Rectangle&, const Rectangle&) = default;
};

// Defined out here because the type must be complete before a constexpr object of it can exist.
inline constexpr Rectangle Rectangle::Empty{0, 0, 0, 0};

}  // namespace Varnis::Geometry
