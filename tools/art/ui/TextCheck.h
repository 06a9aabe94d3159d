#pragma once

#include <string>
#include <vector>

#include "platform/fonts/Font.h"
#include "tools/art/ui/UiSources.h"

namespace Art {

// Names the texts that are larger than their fields in Chinese or English, on any page of any component, even
// with the smallest letters: "ui://CommonPackage/coin_item: max_text (en): Full". There must not be another
// Kui::Root meanwhile.
std::vector<std::string> TextsThatDoNotFit(const UiSources& sources, Fonts::Font& font);

}  // namespace Art
