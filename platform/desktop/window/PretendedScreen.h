#pragma once

#include "base/geometry/Rectangle.h"
#include "base/geometry/Size2D.h"

namespace Desktop {

// A picture of a size that the window does not have. Lives in the current graphics context.
class PretendedScreen {
public:
    explicit PretendedScreen(const Varnis::Geometry::Size2D& size);
    ~PretendedScreen();
    PretendedScreen(const PretendedScreen&) = delete;
    PretendedScreen& operator=(const PretendedScreen&) = delete;

    // From now on all is drawn into it.
    void Bind() const;
    // Copies it to that place in the window; what lies beside it becomes black.
    void Show(const Varnis::Geometry::Rectangle& place) const;

private:
    const Varnis::Geometry::Size2D size_;
    unsigned framebuffer_ = 0;
    unsigned colour_ = 0;
    unsigned depth_ = 0;
};

}  // namespace Desktop
