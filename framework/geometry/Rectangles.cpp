/*
 * Gives the flat geometry types their texts and hash codes, and turns points into a 2D box and a
 * box into its corners. The debug texts of both rectangles are joined from those of their location
 * and size, while the box leaves its texts and its hash to its two corners. The span form of
 * GetCorners copies what the array form returns, so the order of the corners is set in one place.
 */
#include <algorithm>
#include <stdexcept>

#include "framework/geometry/BoundingBox2D.h"
#include "framework/geometry/Rectangle.h"
#include "framework/geometry/RectangleF.h"
#include "framework/geometry/numbers/FloatHash.h"
#include "framework/geometry/numbers/FloatText.h"

namespace Varnis::Geometry {

// ---- Point

std::string Point::ToString() const {
    return "{X:" + std::to_string(X) + " Y:" + std::to_string(Y) + "}";
}
std::string Point::DebugDisplayString() const {
    return std::to_string(X) + "  " + std::to_string(Y);
}
std::int32_t Point::GetHashCode() const noexcept {
    // Symmetric: (1, 2) and (2, 1) both give 3, and a point with equal coordinates gives 0.
    return X ^ Y;
}

// ---- Rectangle

std::string Rectangle::ToString() const {
    return "{X:" + std::to_string(X) + " Y:" + std::to_string(Y) + " Width:" + std::to_string(Width) +
           " Height:" + std::to_string(Height) + "}";
}
std::string Rectangle::DebugDisplayString() const {
    return Location().DebugDisplayString() + "  " + Size().DebugDisplayString();
}
std::int32_t Rectangle::GetHashCode() const noexcept {
    return X ^ Y ^ Width ^ Height;
}

// ---- RectangleF

std::string RectangleF::ToString() const {
    return "{X:" + ToText(X) + " Y:" + ToText(Y) + " Width:" + ToText(Width) + " Height:" + ToText(Height) +
           "}";
}
std::string RectangleF::DebugDisplayString() const {
    return Location().DebugDisplayString() + "  " + Size().DebugDisplayString();
}
std::int32_t RectangleF::GetHashCode() const noexcept {
    return FloatHash(X) ^ FloatHash(Y) ^ FloatHash(Width) ^ FloatHash(Height);
}

// ---- BoundingBox2D

BoundingBox2D BoundingBox2D::CreateFromPoints(std::span<const Vector2> points) {
    // Without a point the loop below would return its inside-out starting box.
    if (points.empty()) throw std::invalid_argument("points");
    // Min starts at the largest values and Max at the smallest, so the first point replaces both.
    // A single point gives a box with Min equal to Max.
    BoundingBox2D box(MaxVector2, MinVector2);
    for (const Vector2& point : points) box = {Vector2::Min(box.Min, point), Vector2::Max(box.Max, point)};
    return box;
}

std::array<Vector2, BoundingBox2D::CornerCount> BoundingBox2D::GetCorners() const noexcept {
    const Vector2 leftTop(Min.X, Max.Y), rightBottom(Max.X, Min.Y);
    // The four corners, clockwise if Y points up, then the same four again. Min (0, 0) and Max (2,
    // 1) give (0, 1), (2, 1), (2, 0), (0, 0), twice.
    return {leftTop, Max, rightBottom, Min, leftTop, Max, rightBottom, Min};
}
void BoundingBox2D::GetCorners(std::span<Vector2> corners) const {
    // Tested before the copy, so a short span is left unchanged. In a longer one the rest keeps
    // its values.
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
