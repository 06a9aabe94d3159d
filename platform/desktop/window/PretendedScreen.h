#pragma once

#include "base/geometry/Rectangle.h"
#include "base/geometry/Size2D.h"

namespace Desktop {

// A framebuffer that plays a screen of another size than the window's. It belongs to the current graphics
// context.
class PretendedScreen {
public:
    explicit PretendedScreen(const Varnis::Geometry::Size2D& size);
    ~PretendedScreen();
    PretendedScreen(const PretendedScreen&) = delete;
    PretendedScreen& operator=(const PretendedScreen&) = delete;

    // Makes it the framebuffer into which everything is drawn.
    void Bind() const;
    // Copies the picture to `place` in the window, and makes everything beside it black.
    void Show(const Varnis::Geometry::Rectangle& place) const;

private:
    const Varnis::Geometry::Size2D size_;
    unsigned framebuffer_ = 0;
    unsigned colour_ = 0;
    unsigned depth_ = 0;
};

}  // namespace Desktop
