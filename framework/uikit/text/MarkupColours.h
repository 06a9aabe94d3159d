#pragma once

#include "framework/uikit/Basics.h"

namespace Kui {

// Some texts are older than the colours of the game. What their markup calls `written` shows as `shown`, in
// all texts from now on.
void ShowMarkupColour(const Colour& written, const Colour& shown);

}  // namespace Kui
