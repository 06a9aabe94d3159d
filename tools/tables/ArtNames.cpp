#include "tools/tables/ArtNames.h"

#include <fstream>

#include "framework/core/util/TextOrder.h"

namespace Tools::Tables {

namespace fs = std::filesystem;

ArtNames::ArtNames(fs::path dataRoot) : dataRoot_(std::move(dataRoot)) {
    if (!IsMade()) return;
    for (const auto& folder : fs::directory_iterator(Bundles)) {
        std::ifstream lines(folder.path() / "names.txt");
        for (std::string line; std::getline(lines, line);) {
            const bool isPlaceholder = line.ends_with("?");
            if (isPlaceholder) line.pop_back();
            names_[line] = isPlaceholder ? State::Placeholder : State::There;
        }
    }
}

ArtNames::State ArtNames::Find(const std::string& package, const std::string& name) const {
    const std::string path = package + "/" + name;
    if (const auto found = names_.find(path); found != names_.end()) return found->second;
    const bool isThere = fs::exists(fs::path(Bundles) / package / (Varnis::ToLower(name) + ".ab")) ||
                         fs::is_directory(dataRoot_ / path);
    return isThere ? State::There : State::Missing;
}

}  // namespace Tools::Tables
