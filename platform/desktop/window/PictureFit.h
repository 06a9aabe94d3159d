#pragma once

#include "base/geometry/Rectangle.h"
#include "base/geometry/Size2D.h"

namespace Desktop {

// How a picture lies in a window: as large as it fits, in the middle, never stretched. The system measures
// windows in units from the top left; on a dense display a unit has several pixels.
struct PictureFit {
    Varnis::Geometry::Size2D units = {1, 1};
    Varnis::Geometry::Size2D pixels = {1, 1};
    Varnis::Geometry::Size2D picture = {1, 1};

    // The place of the picture, in pixels of the window from the bottom left.
    Varnis::Geometry::Rectangle Place() const;

    Varnis::Geometry::Vector2 ToPicture(const Varnis::Geometry::Vector2& place) const;
    Varnis::Geometry::Vector2 WayToPicture(const Varnis::Geometry::Vector2& way) const;
    Varnis::Geometry::Rectangle ToWindow(const Varnis::Geometry::Rectangle& inPicture) const;

private:
    // Pixels of the picture for each unit of the window.
    float Scale() const;
};

}  // namespace Desktop
