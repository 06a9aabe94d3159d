#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "tools/art/ui/UiSources.h"

namespace Art {

// Drawings of the common packages that only one window needs, with the package where they belong. What design
// tables or the code of the game ask for by its name may stay.
std::map<std::filesystem::path, std::string> PicturesOfOneWindow(const UiSources& sources);

}  // namespace Art
