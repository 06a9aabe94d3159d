#include <algorithm>
#include <stdexcept>

#include "base/geometry/BoundingBox2D.h"
#include "base/geometry/Rectangle.h"
#include "base/geometry/numbers/FloatHash.h"
#include "base/geometry/numbers/FloatText.h"

namespace Varnis::Geometry {

// ---- Point

std::string Point::ToString() const {
    return "{X:" + std::to_string(X) + " Y:" + std::to_string(Y) + "}";
}
std::string Point::DebugDisplayString() const {
    return std::to_string(X) + "  " + std::to_string(Y);
}
std::int32_t Point::GetHashCode() const noexcept {
    return X ^ Y;
}

// ---- Rectangle

template <class T, class Corner>
std::string RectangleOf<T, Corner>::ToString() const {
    const auto text = [](T number) {
        if constexpr (std::integral<T>)
            return std::to_string(number);
        else
            return ToText(number);
    };
    return "{X:" + text(X) + " Y:" + text(Y) + " Width:" + text(Width) + " Height:" + text(Height) + "}";
}
template <class T, class Corner>
std::string RectangleOf<T, Corner>::DebugDisplayString() const {
    return Location().DebugDisplayString() + "  " + Size().DebugDisplayString();
}
template <class T, class Corner>
std::int32_t RectangleOf<T, Corner>::GetHashCode() const noexcept {
    const auto hash = [](T number) {
        if constexpr (std::integral<T>)
            return number;
        else
            return FloatHash(number);
    };
    return hash(X) ^ hash(Y) ^ hash(Width) ^ hash(Height);
}

template struct RectangleOf<std::int32_t, Point>;
template struct RectangleOf<float, Vector2>;

// ---- BoundingBox2D

BoundingBox2D BoundingBox2D::CreateFromPoints(std::span<const Vector2> points) {
    if (points.empty()) throw std::invalid_argument("points");
    BoundingBox2D box(MaxVector2, MinVector2);
    for (const Vector2& point : points) box = {Vector2::Min(box.Min, point), Vector2::Max(box.Max, point)};
    return box;
}

std::array<Vector2, BoundingBox2D::CornerCount> BoundingBox2D::GetCorners() const noexcept {
    const Vector2 leftTop(Min.X, Max.Y), rightBottom(Max.X, Min.Y);
    return {leftTop, Max, rightBottom, Min, leftTop, Max, rightBottom, Min};
}
void BoundingBox2D::GetCorners(std::span<Vector2> corners) const {
    if (corners.size() < CornerCount) throw std::out_of_range("Not Enought Corners");
    std::ranges::copy(GetCorners(), corners.begin());
}

std::string BoundingBox2D::ToString() const {
    return "{{Min:" + Min.ToString() + " Max:" + Max.ToString() + "}}";
}
std::string BoundingBox2D::DebugDisplayString() const {
    return "Min( " + Min.DebugDisplayString() + " )  \r\nMax( " + Max.DebugDisplayString() + " )";
}
std::int32_t BoundingBox2D::GetHashCode() const noexcept {
    return Min.GetHashCode() + Max.GetHashCode();
}

}  // namespace Varnis::Geometry
