#pragma once

namespace Varnis::GUI::Gemo {

// The functions of all points, whatever their coordinates are called.
template <class Point>
struct PointFunctions {
    // The distance from the origin.
    float Length() const { return Distance(static_cast<const Point&>(*this), {}); }
    static float Distance(const Point& p1, const Point& p2);
    // Exchanges x and y.
    void swap();
    // Moves the point to the opposite side of the origin.
    void flip();

    friend constexpr bool operator==(const PointFunctions&, const PointFunctions&) = default;
};

struct Point2D : PointFunctions<Point2D> {
    constexpr Point2D() = default;
    constexpr Point2D(float x, float y) : x(x), y(y) {}

    float x = 0;
    float y = 0;

    friend constexpr bool operator==(const Point2D&, const Point2D&) = default;
};

struct TPoint2D : PointFunctions<TPoint2D> {
    constexpr TPoint2D() = default;
    constexpr TPoint2D(float x, float y) : X(x), Y(y) {}

    static const TPoint2D Zero;

    float X = 0;
    float Y = 0;

    friend constexpr bool operator==(const TPoint2D&, const TPoint2D&) = default;
};

inline constexpr TPoint2D TPoint2D::Zero{};

extern template struct PointFunctions<Point2D>;
extern template struct PointFunctions<TPoint2D>;

struct Size2D {
    constexpr Size2D() = default;
    constexpr Size2D(float w, float h) : width(w), height(h) {}

    constexpr void swap() { *this = {height, width}; }
    constexpr bool Equals(const Size2D& r) const { return *this == r; }

    float width = 0;
    float height = 0;

    friend constexpr bool operator==(const Size2D&, const Size2D&) = default;
};

}  // namespace Varnis::GUI::Gemo
