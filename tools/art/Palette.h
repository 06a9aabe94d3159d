#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>

#include "platform/engine/assets/Colour.h"

namespace Art {

// All colours of the game, from art/palette.txt. A line there has a name and one colour, or three: the light
// one, the base and the dark edge. "Sun" is the base; "LightSun" and "DarkSun" are the others.
class Palette {
public:
    // Raises FormatException with file and line for a mistake in the file.
    explicit Palette(const std::filesystem::path& file);

    // Null for an unknown name.
    const Engine::Colour* Find(std::string_view name) const;
    const std::map<std::string, Engine::Colour, std::less<>>& All() const noexcept { return colours_; }
    // For names that stand in code. Raises std::out_of_range for an unknown name.
    Engine::Colour operator[](std::string_view name) const;
    void Set(const std::string& name, const Engine::Colour& colour) { colours_[name] = colour; }

private:
    std::map<std::string, Engine::Colour, std::less<>> colours_;
};

// The byte for an opacity between 0 and 1.
std::uint8_t AlphaOf(float opacity);

}  // namespace Art
