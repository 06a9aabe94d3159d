#pragma once

#include <string_view>

#include "framework/gui/data/Texts.schema.h"
#include "framework/gui/display/Drawing.schema.h"

// Converts anchors of the editor to those of the drawing layer, which combine a horizontal and a vertical
// side. "R_T" means right and top; an unknown side means the middle.
namespace Varnis::GUI::Data::AnchorTool {

// "R_T" is right and top. What is none of the outer sides is the middle.
Display::Anchor FromString(std::string_view text);
Display::Anchor FromTextAnchor(TextAnchor anchor);

}  // namespace Varnis::GUI::Data::AnchorTool
