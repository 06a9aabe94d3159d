#pragma once

#include <string>

#include "framework/uikit/Basics.h"

namespace Kui {

// How letters look. art/ui/styles.txt has all of them.
struct TextStyle {
    std::string Name;
    float Size = 36;
    Kui::Colour Colour = Kui::Colour::Of(0);
    // Round the letters on each side, and so much further down than they are. 0 for none.
    float Edge = 0;
    float EdgeDrop = 0;
    Kui::Colour EdgeColour;
};

}  // namespace Kui
