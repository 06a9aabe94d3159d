#pragma once

#include "base/geometry/Rectangle.h"
#include "base/geometry/Size2D.h"

namespace Window {

// The picture that a player sees, in pixels, and how many pixels on each side are covered by rounded corners,
// a notch or a bar of the system.
struct Screen {
    Varnis::Geometry::Size2D size = {1280, 720};
    int lostLeft = 0;
    int lostRight = 0;
    int lostBottom = 0;
    int lostTop = 0;

    // The part of the picture that nothing covers, from the bottom left.
    constexpr Varnis::Geometry::Rectangle SafeArea() const {
        return {lostLeft, lostBottom, size.X - lostLeft - lostRight, size.Y - lostBottom - lostTop};
    }
};

}  // namespace Window
