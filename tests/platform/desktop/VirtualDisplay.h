#pragma once

#include <string>

#include "base/geometry/Rectangle.h"
#include "base/geometry/Size2D.h"

namespace Desktop {

// An invisible display with a window manager, shared by the whole test program. Other programs press keys
// there and move the mouse, as a player would.
class VirtualDisplay {
public:
    static constexpr Varnis::Geometry::Size2D Size = {1280, 1024};

    // The first call starts the display and sets DISPLAY to it.
    static const VirtualDisplay& Get();

    // Runs commands of xdotool, such as "key w". False if they fail.
    bool Do(const std::string& commands) const;

    // The smallest rectangle around all pixels of this colour (0xRRGGBB). Positions count from the top left.
    Varnis::Geometry::Rectangle Find(unsigned colour) const;

private:
    VirtualDisplay();

    const std::string folder_;
};

}  // namespace Desktop
