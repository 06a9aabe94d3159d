#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "tools/art/bundles/Maker.h"

namespace Art {

// What the design tables of data/ name that is to be seen or heard.
struct WantedArt {
    // Reads all of them. A mistake in one is an Exception with file and row.
    WantedArt();

    // By package: "Common2Package" or a kind of bundles, see PackageItemAttribute.
    std::map<std::string, std::set<std::string>> Names;
    struct Wear {
        std::string Name;  // "GoHoodie"
        int Part;          // the place in Wardrobe::Slots
    };
    std::vector<Wear> Wears;
};

// Writes down for the check of the tables which of these are placeholders: "Common2Package/hat", with a "?"
// behind what nobody has made yet.
void WriteNames(IOutput& output, const std::string& folder, const std::set<std::string>& names,
                const std::set<std::string>& placeholders);

}  // namespace Art
