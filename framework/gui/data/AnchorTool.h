#pragma once

#include <string_view>

#include "framework/gui/data/Texts.schema.h"
#include "framework/gui/display/Drawing.schema.h"

// Converts anchors of the editor to those of the drawing layer, which combine a horizontal and a vertical
// side.
namespace Varnis::GUI::Data::AnchorTool {

// "R_T" means right and top. An unknown side means the middle.
Display::Anchor FromString(std::string_view text);
Display::Anchor FromTextAnchor(TextAnchor anchor);

}  // namespace Varnis::GUI::Data::AnchorTool
