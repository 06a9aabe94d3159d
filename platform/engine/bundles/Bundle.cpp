/*
 * Compares asset names loosely and ends the existence of a bundle with its assets.
 */
#include "platform/engine/bundles/Bundle.h"

#include <algorithm>

namespace Engine {

bool Bundle::IsSimilar(std::string_view a, std::string_view b) {
    // Only Latin letters have an upper and a lower case here.
    const auto small = [](char letter) {
        return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + ('a' - 'A')) : letter;
    };
    // Without a dot, rfind gives npos and the whole name counts, so "Jump.wav" is similar to
    // "jump".
    return std::ranges::equal(a.substr(0, a.rfind('.')), b.substr(0, b.rfind('.')), {}, small, small);
}

void Bundle::Unload() {
    // Later calls, such as the destructor's, do nothing.
    if (!std::exchange(exists_, false)) return;
    for (const BundleContents::Item& item : contents_.Items) item.Asset->EndExistence();
    scenes_.clear();
    contents_.Missing.clear();
    contents_.Trees.clear();
    contents_.Items.clear();
}

}  // namespace Engine
