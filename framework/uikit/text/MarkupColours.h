#pragma once

#include "framework/uikit/Basics.h"

namespace Kui {

// Shows the colour that markup calls `written` as `shown`, in all texts from now on. Some texts are older
// than the colours of the game.
void ShowMarkupColour(const Colour& written, const Colour& shown);

}  // namespace Kui
