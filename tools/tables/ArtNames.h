#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace Tools::Tables {

// What there is to see and to hear, by the names that design tables use. It looks into build/art/res and the
// data root; see PackageItemAttribute for the packages.
class ArtNames {
public:
    explicit ArtNames(std::filesystem::path dataRoot);

    enum class State { Missing, Placeholder, There };
    State Find(const std::string& package, const std::string& name) const;

    // False before the art is made; then only what lies in the data root can be found.
    bool IsMade() const { return std::filesystem::exists(Bundles); }

private:
    static constexpr const char* Bundles = "build/art/res";

    const std::filesystem::path dataRoot_;
    std::map<std::string, State> names_;  // "CommonPackage/hat", as the makers wrote them down
};

}  // namespace Tools::Tables
