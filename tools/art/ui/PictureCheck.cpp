#include "tools/art/ui/PictureCheck.h"

#include <fstream>
#include <set>

#include "tools/art/wanted/WantedArt.h"

namespace Art {

namespace {

// All texts in the code of the game.
std::set<std::string, std::less<>> TextsOfCode() {
    std::set<std::string, std::less<>> texts;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("app")) {
        if (entry.path().extension() != ".cpp" && entry.path().extension() != ".h") continue;
        std::ifstream file(entry.path());
        for (std::string line; std::getline(file, line);) {
            bool isText = false;
            for (std::size_t start = 0, end = line.find('"'); end != std::string::npos;
                 start = end + 1, end = line.find('"', start), isText = !isText)
                if (isText) texts.insert(line.substr(start, end - start));
        }
    }
    return texts;
}

}  // namespace

std::map<std::filesystem::path, std::string> PicturesOfOneWindow(const UiSources& sources) {
    std::set<std::string, std::less<>> asked = TextsOfCode();
    for (const auto& [package, names] : WantedArt().Names) asked.insert(names.begin(), names.end());
    return sources.Misplaced([&](const std::string& picture) {
        // Code writes "stars-" for "stars-3".
        const std::size_t end = picture.find_last_not_of("0123456789") + 1;
        return asked.contains(picture) || asked.contains(picture.substr(0, end));
    });
}

}  // namespace Art
