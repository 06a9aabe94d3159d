#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "tools/art/ui/UiSources.h"

namespace Art {

// Drawings in the common packages that only one window needs, with the package to which they belong. Drawings
// that design tables or code ask for by name do not count.
std::map<std::filesystem::path, std::string> PicturesOfOneWindow(const UiSources& sources);

}  // namespace Art
