/*
 * Cuts the text of the key list into names at compile time, so that the names follow the enum by
 * themselves.
 */
#include "platform/window/Key.h"

#include <algorithm>
#include <array>

namespace Window {

namespace {

#define WINDOW_TEXT_OF(...) #__VA_ARGS__
// The second macro is needed to expand WINDOW_KEYS before # turns it into text.
#define WINDOW_TEXT(...) WINDOW_TEXT_OF(__VA_ARGS__)
constexpr std::string_view kList = WINDOW_TEXT(None, WINDOW_KEYS);

constexpr std::array<std::string_view, KeyCount> kNames = [] {
    std::array<std::string_view, KeyCount> names;
    std::string_view list = kList;
    for (std::string_view& name : names) {
        name = list.substr(0, list.find(','));
        // Skips the name, comma and blank; the last name has neither behind it.
        list.remove_prefix(std::min(name.size() + 2, list.size()));
    }
    return names;
}();

}  // namespace

std::string_view NameOf(Key key) noexcept {
    return kNames[key < Key::Count ? static_cast<std::size_t>(key) : 0];
}

}  // namespace Window
