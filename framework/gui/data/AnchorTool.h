#pragma once

#include <string_view>

#include "framework/gui/data/Texts.schema.h"
#include "framework/gui/display/Drawing.schema.h"

// The points of a box as the drawing layer takes them: one horizontal and one vertical side together.
namespace Varnis::GUI::Data::AnchorTool {

// "R_T" is right and top. What is none of the outer sides is the middle.
Display::Anchor FromString(std::string_view text);
Display::Anchor FromTextAnchor(TextAnchor anchor);

}  // namespace Varnis::GUI::Data::AnchorTool
