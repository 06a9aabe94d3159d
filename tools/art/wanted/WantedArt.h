#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "tools/art/bundles/Maker.h"

namespace Art {

// The pictures, clothes and sounds that the design tables of data/ name.
struct WantedArt {
    // Reads all tables. Raises an Exception with file and row for a mistake in one.
    WantedArt();

    // Names of pictures and sounds by package: "Common2Package", or a kind of bundles. See
    // PackageItemAttribute.
    std::map<std::string, std::set<std::string>> Names;
    struct Wear {
        std::string Name;  // "GoHoodie"
        int Part;          // the place in Wardrobe::Slots
    };
    std::vector<Wear> Wears;
};

// Writes "names.txt" into `folder`, for the check of the tables: a line for each name, such as
// "Common2Package/hat", with a "?" behind those that nobody has made yet.
void WriteNames(IOutput& output, const std::string& folder, const std::set<std::string>& names,
                const std::set<std::string>& placeholders);

}  // namespace Art
