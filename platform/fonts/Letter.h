#pragma once

#include <cstdint>

namespace Fonts {

// The picture of a character in one face of a font.
struct Glyph {
    static constexpr std::uint16_t NoFace = 0xFFFF;

    std::uint16_t Face = NoFace;
    std::uint16_t Index = 0;

    // Blanks, line ends and marks for machines show nothing.
    bool Shows() const { return Face != NoFace; }
    friend bool operator==(const Glyph&, const Glyph&) = default;
};

// What stands side by side in a line: characters, and pictures that somebody puts among them.
struct Letter {
    // The character that a picture stands for.
    static constexpr char32_t Picture = 0xFFFC;

    char32_t Character = Picture;
    Fonts::Glyph Glyph;
    // From this letter to the next, in the units of the size with which it was measured.
    float Advance = 0;
    // How many UTF-16 units it takes in its text.
    std::uint8_t Units = 1;
};

}  // namespace Fonts
