#include "tools/tables/ArtNames.h"

#include <fstream>

#include "framework/core/util/TextOrder.h"

namespace Tools::Tables {

namespace fs = std::filesystem;

namespace {

void ForEachFile(const fs::path& folder, const auto& visit) {
    if (!fs::exists(folder)) return;
    const auto options = fs::directory_options::follow_directory_symlink;
    for (const auto& entry : fs::recursive_directory_iterator(folder, options))
        if (entry.is_regular_file()) visit(entry.path());
}

}  // namespace

ArtNames::ArtNames(fs::path dataRoot) : dataRoot_(std::move(dataRoot)) {
    ForEachFile(Bundles, [this](const fs::path& file) {
        if (file.filename() != "placeholders.txt") return;
        std::ifstream lines(file);
        for (std::string line; std::getline(lines, line);) placeholders_.insert(line);
    });
    // Folders in a package are for those who draw: names do not have them.
    const fs::path windows = "art/ui";
    ForEachFile(windows, [&](const fs::path& file) {
        drawn_.insert(file.lexically_relative(windows).begin()->string() + "/" + file.stem().string());
    });
}

ArtNames::State ArtNames::Find(const std::string& package, const std::string& name) const {
    const std::string path = package + "/" + name;
    if (placeholders_.contains(path)) return State::Placeholder;
    const bool isThere = drawn_.contains(path) ||
                         fs::exists(fs::path(Bundles) / package / (Varnis::ToLower(name) + ".ab")) ||
                         fs::is_directory(dataRoot_ / path);
    return isThere ? State::There : State::Missing;
}

}  // namespace Tools::Tables
