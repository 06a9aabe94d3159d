/*
 * Tests and combines rectangles by treating each axis as a range from its start to its end. The
 * contains functions take a negative size as a range without an end, while floatersects takes it
 * as empty. Intersection and union work on the edges alone and turn them back into a start and a
 * size.
 */
#include "framework/gui/gemo/Rectangle2D.h"

#include <algorithm>
#include <limits>

#include "base/geometry/numbers/FloatText.h"
#include "base/geometry/shapes/ShapeTests.h"

namespace Varnis::GUI::Gemo {

namespace {

constexpr float kLargest = std::numeric_limits<float>::max();

// Whether a range on one axis contains a place. A range whose end is before its start has no end.
bool HoldsPlace(float from, float end, float place) {
    // From 10 to 5 has no end, so 10 and 1000 are both inside. From 10 to 10 is empty and holds
    // nothing, not even 10.
    return place >= from && (end < from || place < end);
}

// Whether a range on one axis contains another one. A range without an end can only be inside another one
// without an end.
bool HoldsRange(float from, float end, float otherFrom, float otherEnd) {
    if (otherFrom < from) return false;
    // Two endless ranges are compared by their ends: 10 to 5 contains 12 to 4, but not 12 to 7. An
    // empty inner range also comes here and is never contained, since its end is not before
    // `from`.
    if (otherEnd <= otherFrom) return end < from && otherEnd <= end;
    return end < from || otherEnd <= end;
}

}  // namespace

bool TRectangle2D::contains(float X, float Y) const {
    return HoldsPlace(x, Right(), X) && HoldsPlace(y, Bottom(), Y);
}

bool TRectangle2D::contains(float X, float Y, float W, float H) const {
    return HoldsRange(x, Right(), X, X + W) && HoldsRange(y, Bottom(), Y, Y + H);
}

bool TRectangle2D::floatersects(const TRectangle2D& r) const {
    if (isEmpty() || r.isEmpty()) return false;
    const auto reaches = [](float from, float end, float place) { return end < from || end > place; };
    return reaches(r.x, r.Right(), x) && reaches(r.y, r.Bottom(), y) && reaches(x, Right(), r.x) &&
           reaches(y, Bottom(), r.y);
}

// For 0 to 10 and 15 to 20 the left edge is 15 and the right one 10, so the width is -5. The lower
// limit keeps a huge gap from becoming minus infinity.
TRectangle2D TRectangle2D::floatersection(float X, float Y, float w, float h) const {
    const float left = std::max(x, X), top = std::max(y, Y);
    return {left, top, std::max(std::min(Right(), X + w) - left, -kLargest),
            std::max(std::min(Bottom(), Y + h) - top, -kLargest)};
}

// The upper limit keeps the size finite when the edges lie further apart than a float can tell.
TRectangle2D TRectangle2D::createUnion(const TRectangle2D& r) const {
    const float left = std::min(x, r.x), top = std::min(y, r.y);
    return {left, top, std::min(std::max(Right(), r.Right()) - left, kLargest),
            std::min(std::max(Bottom(), r.Bottom()) - top, kLargest)};
}

bool TRectangle2D::IntersectRectWH(float sx1, float sy1, float sw, float sh, float dx1, float dy1, float dw,
                                   float dh) {
    return CMath::IntersectRectW(sx1, sy1, sw, sh, dx1, dy1, dw, dh);
}

// The point is passed as a rectangle of size 0.
bool TRectangle2D::IncludeRectPointWH(float sx1, float sy1, float sw, float sh, float dx, float dy) {
    return IntersectRectWH(sx1, sy1, sw, sh, dx, dy, 0, 0);
}

std::string Rectangle2D::ToString() const {
    return "Rectangle[x=" + ToText(x) + ",y=" + ToText(y) + ",width=" + ToText(width) +
           ",height=" + ToText(height) + "]";
}

}  // namespace Varnis::GUI::Gemo
