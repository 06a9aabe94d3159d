#pragma once

#include <string_view>

#include "tables/sheets/UnkindWords.h"

namespace Kavra::Data {

// The words in the file "unkind.txt" of all languages, since players of all languages meet. Each has a line
// of its own. Behind a "+" stands a harmless one that begins with another; lines with "#" are comments.
UnkindWords LoadUnkindWords(std::string_view languageRoot);

}  // namespace Kavra::Data
