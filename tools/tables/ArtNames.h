#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace Tools::Tables {

// Finds out which pictures, sounds and other art exist, by the names that design tables use. It looks into
// build/art/res and the data root; see PackageItemAttribute for the packages.
class ArtNames {
public:
    explicit ArtNames(std::filesystem::path dataRoot);

    enum class State { Missing, Placeholder, There };
    State Find(const std::string& package, const std::string& name) const;

    // False before the art was made. Then only art in the data root can be found.
    bool IsMade() const { return std::filesystem::exists(Bundles); }

private:
    static constexpr const char* Bundles = "build/art/res";

    const std::filesystem::path dataRoot_;
    std::map<std::string, State> names_;  // "CommonPackage/hat", from the lists that the makers write
};

}  // namespace Tools::Tables
