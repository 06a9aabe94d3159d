/*
 * Converts between units of the window, counted down from the top left, and pixels of the picture,
 * counted up from the bottom left. Places are measured from the middle, which both share, so the
 * bars beside the picture need no term of their own.
 */
#include "platform/desktop/window/PictureFit.h"

#include <algorithm>
#include <cmath>

namespace Desktop {

using Varnis::Geometry::Rectangle;
using Varnis::Geometry::Vector2;

float PictureFit::Scale() const {
    // The tighter side decides: a picture of 1920x1080 in a window of 1280x800 gives 1.5 and 1.35,
    // so 1.5 counts and bars remain above and below.
    const Vector2 perUnit = Vector2(picture) / Vector2(units);
    return std::max(perUnit.X, perUnit.Y);
}

Rectangle PictureFit::Place() const {
    const Vector2 scale = Vector2(pixels) / Vector2(picture);
    const Vector2 size = Vector2(picture) * std::min(scale.X, scale.Y);
    const int width = static_cast<int>(std::lround(size.X));
    const int height = static_cast<int>(std::lround(size.Y));
    return {(pixels.X - width) / 2, (pixels.Y - height) / 2, width, height};
}

Vector2 PictureFit::ToPicture(const Vector2& place) const {
    return Vector2(picture) / 2 + WayToPicture(place - Vector2(units) / 2);
}

Vector2 PictureFit::WayToPicture(const Vector2& way) const {
    return Vector2(way.X, 0 - way.Y) * Scale();
}

Rectangle PictureFit::ToWindow(const Rectangle& inPicture) const {
    // The top edge, as Y grows upwards here.
    const Vector2 topLeft(inPicture.x(), inPicture.y() + inPicture.height());
    const Vector2 way = (topLeft - Vector2(picture) / 2) / Scale();
    const Vector2 corner = Vector2(units) / 2 + Vector2(way.X, 0 - way.Y);
    const auto rounded = [](float value) { return static_cast<int>(std::lround(value)); };
    return {rounded(corner.X), rounded(corner.Y), rounded(inPicture.width() / Scale()),
            rounded(inPicture.height() / Scale())};
}

}  // namespace Desktop
