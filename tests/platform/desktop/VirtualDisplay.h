#pragma once

#include <string>

#include "base/geometry/Rectangle.h"
#include "base/geometry/Size2D.h"

namespace Desktop {

// A display that nobody sees, with a window manager, for the whole test program. Other programs do there what
// a player would.
class VirtualDisplay {
public:
    static constexpr Varnis::Geometry::Size2D Size = {1280, 1024};

    // The display of all tests. DISPLAY names it from then on.
    static const VirtualDisplay& Get();

    // xdotool's commands, such as "key w". False when it fails.
    bool Do(const std::string& commands) const;

    // The smallest rectangle around all pixels of that colour (0xRRGGBB), from the top left.
    Varnis::Geometry::Rectangle Find(unsigned colour) const;

private:
    VirtualDisplay();

    const std::string folder_;
};

}  // namespace Desktop
