#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace Fonts {

// Texts are UTF-8; positions in them count UTF-16 units: two for a character above U+FFFF, one for any other.
// A byte that belongs to no character, and half of a pair, count one unit each and show as U+FFFD.
struct Character {
    char32_t Code;
    std::uint8_t Bytes;
    std::uint8_t Units;
};

// The character at the front of a text that is not empty. Half of a pair has its own code here. A byte that
// belongs to no character is the only U+FFFD of one byte.
Character FirstStored(std::string_view text) noexcept;
// The same, as it shows.
Character FirstCharacter(std::string_view text) noexcept;

// Whether a character belongs to the one before it, such as an accent or the skin colour of an emoji.
bool IsPart(char32_t character) noexcept;
// The number of bytes at the front of a text that show as one picture. Players take a waving hand in their
// skin colour, a family or a flag for a single character. 0 for an empty text.
std::size_t FirstPicture(std::string_view text) noexcept;

}  // namespace Fonts
