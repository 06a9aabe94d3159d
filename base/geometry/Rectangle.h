#pragma once

#include <concepts>
#include <cstdint>
#include <string>

#include "base/geometry/MathHelper.h"
#include "base/geometry/Point.h"
#include "base/geometry/Vector2.h"
#include "base/geometry/numbers/Numbers.h"

namespace Varnis::Geometry {

// The rectangle from (X, Y) up to, but without, (X + Width, Y + Height). In a rectangle of integers, Inflate
// and Offset also take floats, and cut them toward zero first.
template <class T, class Corner>
struct RectangleOf {
    T X = 0;
    T Y = 0;
    T Width = 0;
    T Height = 0;

    constexpr RectangleOf() = default;
    constexpr RectangleOf(T x, T y, T width, T height) : X(x), Y(y), Width(width), Height(height) {}
    constexpr RectangleOf(const Point& location, const Point& size)
        : RectangleOf(static_cast<T>(location.X), static_cast<T>(location.Y), static_cast<T>(size.X),
                      static_cast<T>(size.Y)) {}

    static const RectangleOf Empty;

    constexpr T Left() const { return X; }
    constexpr T Top() const { return Y; }
    constexpr T Right() const { return X + Width; }
    constexpr T Bottom() const { return Y + Height; }
    constexpr float x() const { return static_cast<float>(X); }
    constexpr float y() const { return static_cast<float>(Y); }
    constexpr float width() const { return static_cast<float>(Width); }
    constexpr float height() const { return static_cast<float>(Height); }
    constexpr Corner Location() const { return {X, Y}; }
    constexpr void SetLocation(const Corner& value) { X = value.X, Y = value.Y; }
    constexpr Corner Size() const { return {Width, Height}; }
    constexpr void SetSize(const Corner& value) { Width = value.X, Height = value.Y; }
    constexpr Corner Center() const { return {X + Width / 2, Y + Height / 2}; }
    constexpr bool IsEmpty() const { return *this == Empty; }

    constexpr bool Contains(T x, T y) const { return X <= x && x < Right() && Y <= y && y < Bottom(); }
    constexpr bool Contains(float x, float y) const requires std::integral<T> {
        return static_cast<float>(X) <= x && x < static_cast<float>(Right()) && static_cast<float>(Y) <= y &&
               y < static_cast<float>(Bottom());
    }
    constexpr bool Contains(const Point& value) const requires std::integral<T> {
        return Contains(value.X, value.Y);
    }
    constexpr bool Contains(const Vector2& value) const { return Contains(value.X, value.Y); }
    // True also when the two share edges.
    constexpr bool Contains(const RectangleOf& value) const {
        return X <= value.X && value.Right() <= Right() && Y <= value.Y && value.Bottom() <= Bottom();
    }
    // False when the two only share an edge.
    constexpr bool Intersects(const RectangleOf& value) const {
        return value.X < Right() && X < value.Right() && value.Y < Bottom() && Y < value.Bottom();
    }
    template <class Other>
    constexpr void Contains(const Other& other, bool& result) const {
        result = Contains(other);
    }
    constexpr void Intersects(const RectangleOf& value, bool& result) const { result = Intersects(value); }

    // Empty when the two are apart.
    static constexpr RectangleOf Intersect(const RectangleOf& value1, const RectangleOf& value2) {
        if (!value1.Intersects(value2)) return Empty;
        const T left = MathHelper::Max(value1.X, value2.X), top = MathHelper::Max(value1.Y, value2.Y);
        return {left, top, MathHelper::Min(value1.Right(), value2.Right()) - left,
                MathHelper::Min(value1.Bottom(), value2.Bottom()) - top};
    }
    // An empty rectangle counts with its place, too.
    static constexpr RectangleOf Union(const RectangleOf& value1, const RectangleOf& value2) {
        const T left = MathHelper::Min(value1.X, value2.X), top = MathHelper::Min(value1.Y, value2.Y);
        return {left, top, MathHelper::Max(value1.Right(), value2.Right()) - left,
                MathHelper::Max(value1.Bottom(), value2.Bottom()) - top};
    }
    static constexpr void Intersect(const RectangleOf& value1, const RectangleOf& value2,
                                    RectangleOf& result) {
        result = Intersect(value1, value2);
    }
    static constexpr void Union(const RectangleOf& value1, const RectangleOf& value2, RectangleOf& result) {
        result = Union(value1, value2);
    }

    constexpr void Inflate(T horizontalAmount, T verticalAmount) {
        *this = {X - horizontalAmount, Y - verticalAmount, Width + 2 * horizontalAmount,
                 Height + 2 * verticalAmount};
    }
    constexpr void Inflate(float horizontalAmount, float verticalAmount) requires std::integral<T> {
        Inflate(TruncateTo<T>(horizontalAmount), TruncateTo<T>(verticalAmount));
    }
    constexpr void Offset(T offsetX, T offsetY) { X += offsetX, Y += offsetY; }
    constexpr void Offset(float offsetX, float offsetY) requires std::integral<T> {
        Offset(TruncateTo<T>(offsetX), TruncateTo<T>(offsetY));
    }
    constexpr void Offset(const Point& amount) { Offset(static_cast<T>(amount.X), static_cast<T>(amount.Y)); }
    constexpr void Offset(const Vector2& amount) { Offset(amount.X, amount.Y); }

    // "{X:1 Y:2 Width:3 Height:4}"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;

    friend constexpr bool operator==(const RectangleOf&, const RectangleOf&) = default;
};

template <class T, class Corner>
inline constexpr RectangleOf<T, Corner> RectangleOf<T, Corner>::Empty{};

using Rectangle = RectangleOf<std::int32_t, Point>;
using RectangleF = RectangleOf<float, Vector2>;

}  // namespace Varnis::Geometry
