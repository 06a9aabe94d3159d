#pragma once

#include <cstdint>

namespace Fonts {

// The picture of a character in one face of a font.
struct Glyph {
    static constexpr std::uint16_t NoFace = 0xFFFF;

    std::uint16_t Face = NoFace;
    std::uint16_t Index = 0;

    // False for blanks, line ends and control characters.
    bool Shows() const { return Face != NoFace; }
    friend bool operator==(const Glyph&, const Glyph&) = default;
};

// One element of a line: a character, or a picture that stands among the characters.
struct Letter {
    // The value of `Character` for a picture.
    static constexpr char32_t Picture = 0xFFFC;

    char32_t Character = Picture;
    Fonts::Glyph Glyph;
    // The distance from this letter to the next, in the units of the size with which it was measured.
    float Advance = 0;
    // The number of UTF-16 units that it has in its text.
    std::uint8_t Units = 1;
};

}  // namespace Fonts
