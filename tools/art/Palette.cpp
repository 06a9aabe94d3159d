/*
 * Reads named colours from a text file into a map and looks them up by name. A line with three
 * colours becomes three entries, whose names are built with "Light" and "Dark". Every entry passes
 * the same check, so a malformed or repeated colour is refused with its line.
 */
#include "tools/art/Palette.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>
#include <vector>

#include "tools/art/SourceFile.h"

namespace Art {

Palette::Palette(const std::filesystem::path& file) {
    const auto add = [&](const Place& place, const std::string& name, std::string_view digits) {
        std::uint32_t rgb = 0;
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), rgb, 16);
        // from_chars stops at the first character that is no hex digit and still reports success,
        // so "12G456" is only caught by comparing the end. The length rules out short forms such
        // as "FFF".
        if (digits.size() != 6 || error != std::errc() || end != digits.data() + digits.size())
            Refuse(place, "a colour is written as six digits, such as FFC93C");
        // emplace leaves an existing entry alone. A line "LightSun" therefore clashes with a line
        // "Sun" that has three colours.
        if (!colours_.emplace(name, Engine::Colour::Of(rgb)).second)
            Refuse(place, "there is already a colour \"" + name + "\"");
    };
    for (const Varnis::TextNode& line : ReadSource(file)) {
        const Place place{file.string(), line.Line};
        const std::vector<std::string_view> colours = WordsOf(line.Value);
        if (colours.size() != 1 && colours.size() != 3)
            Refuse(place, "a name has one colour, or a light one, a base and a dark one");
        // The base is the middle word: 1 / 2 = 0 for a single colour, 3 / 2 = 1 for three.
        add(place, line.Name, colours[colours.size() / 2]);
        if (colours.size() == 1) continue;
        add(place, "Light" + line.Name, colours[0]);
        add(place, "Dark" + line.Name, colours[2]);
    }
}

// The pointer leads into the map and stays valid when Set() adds other names.
const Engine::Colour* Palette::Find(std::string_view name) const {
    const auto found = colours_.find(name);
    return found != colours_.end() ? &found->second : nullptr;
}

Engine::Colour Palette::operator[](std::string_view name) const {
    const Engine::Colour* const colour = Find(name);
    if (!colour) throw std::out_of_range("The palette has no colour " + std::string(name));
    return *colour;
}

// Adding a half rounds to the nearest byte: 0.5 gives 127.5 + 0.5 = 128.
std::uint8_t AlphaOf(float opacity) {
    return static_cast<std::uint8_t>(std::clamp(opacity, 0.0f, 1.0f) * 255 + 0.5f);
}

}  // namespace Art
