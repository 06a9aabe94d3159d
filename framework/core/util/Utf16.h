#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Varnis {

// Texts are stored as UTF-8, but every length, position and width that is sent, written or shown counts
// UTF-16 units: one for most characters, two (a surrogate pair) for those above U+FFFF. A text may also hold
// half of a pair, for instance when it was cut there; it is stored in three bytes like any other unit.
// Bytes that are no character count as one unit each.

std::size_t LengthUtf16(std::string_view text) noexcept;

// Where the character begins that holds this unit; the text's size for a unit beyond its end.
std::size_t ByteOfUnit(std::string_view text, std::size_t unit) noexcept;
// How many units stand before this byte.
std::size_t UnitOfByte(std::string_view text, std::size_t byte) noexcept;

// `length` units from `start`. A cut through a pair keeps the half that lies inside. A range that leaves the
// text raises IndexOutOfRangeException.
std::string SubstringUtf16(std::string_view text, std::size_t start, std::size_t length);
std::string SubstringUtf16(std::string_view text, std::size_t start);

std::u16string ToUtf16(std::string_view text);
// Two halves of a pair side by side become one character.
std::string FromUtf16(std::u16string_view units);

// The bytes that a text is stored in, and back, without a copy.
inline std::span<const std::uint8_t> BytesOf(std::string_view text) noexcept {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}
inline std::string_view AsText(std::span<const std::uint8_t> bytes) noexcept {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Replaces invalid bytes and halves of pairs by U+FFFD, in text that comes from outside or goes there.
std::string ReplaceInvalidUtf8(std::string_view bytes);

// The character at the front of a text that is not empty, and how many bytes it takes.
struct Utf8Character {
    char32_t code;
    std::size_t size;
    // False for a stray byte, whose `code` is U+FFFD, and for half of a pair.
    bool isValid;
};
Utf8Character FirstOfSeveralBytes(std::string_view text) noexcept;
inline Utf8Character FirstCharacter(std::string_view text) noexcept {
    const auto lead = static_cast<unsigned char>(text.front());
    // Most characters are ASCII.
    if (lead < 0x80) return {lead, 1, true};
    return FirstOfSeveralBytes(text);
}
void AppendCharacter(std::string& text, char32_t code);

}  // namespace Varnis
