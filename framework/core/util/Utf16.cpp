/*
 * Bridges texts stored as UTF-8 and positions counted in UTF-16 units. Nearly everything walks the
 * text from its beginning, one character at a time, so finding a position takes time proportional
 * to the bytes before it. Halves of surrogate pairs may be stored alone, as three bytes each; that
 * lets a text be cut inside a pair and joined again without loss, until ReplaceInvalidUtf8
 * replaces halves that are still alone.
 */
#include "framework/core/util/Utf16.h"

#include "framework/core/base/Exceptions.h"
#include "platform/fonts/Characters.h"

namespace Varnis {

namespace {

constexpr char32_t kReplacement = 0xFFFD;

constexpr bool IsHighHalf(char32_t code) {
    return code >= 0xD800 && code < 0xDC00;
}

constexpr bool IsLowHalf(char32_t code) {
    return code >= 0xDC00 && code < 0xE000;
}

// Each half carries ten bits: 0xD83D and 0xDE00 give 0x10000 + (0x3D << 10 | 0x200), which is
// U+1F600.
constexpr char32_t JoinHalves(char32_t high, char32_t low) {
    return 0x10000 + ((high - 0xD800) << 10 | (low - 0xDC00));
}

constexpr char16_t HighHalf(char32_t code) {
    return static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10));
}

// Needs no subtraction of 0x10000, whose lower ten bits are zero.
constexpr char16_t LowHalf(char32_t code) {
    return static_cast<char16_t>(0xDC00 + (code & 0x3FF));
}

constexpr std::size_t UnitsOf(char32_t code) {
    return code > 0xFFFF ? 2 : 1;
}

// The first character as it is stored: halves of pairs stand alone.
Utf8Character FirstStored(std::string_view text) noexcept {
    const Fonts::Character first = Fonts::FirstStored(text);
    // A genuine U+FFFD takes three bytes, so one of a single byte stands for a byte that could not
    // be decoded.
    const bool isStray = first.Bytes == 1 && first.Code == kReplacement;
    return {first.Code, first.Bytes, !isStray && !IsHighHalf(first.Code) && !IsLowHalf(first.Code)};
}

}  // namespace

// Joins a high half and the low half stored right behind it into one valid character whose size
// covers both. A half without its partner keeps its own code but is not valid.
Utf8Character FirstOfSeveralBytes(std::string_view text) noexcept {
    const Utf8Character first = FirstStored(text);
    if (!IsHighHalf(first.code) || text.size() == first.size) return first;
    const Utf8Character next = FirstStored(text.substr(first.size));
    if (!IsLowHalf(next.code)) return first;
    return {JoinHalves(first.code, next.code), first.size + next.size, true};
}

// Does not refuse halves of pairs: they are written as three bytes, like any code from 0x800 to
// 0xFFFF. U+20AC becomes E2 82 AC.
void AppendCharacter(std::string& text, char32_t code) {
    const auto append = [&text](char32_t byte) { text += static_cast<char>(byte); };
    if (code < 0x80) {
        append(code);
        return;
    }
    if (code < 0x800) {
        append(0xC0 | code >> 6);
    } else {
        if (code < 0x10000) {
            append(0xE0 | code >> 12);
        } else {
            append(0xF0 | code >> 18);
            append(0x80 | (code >> 12 & 0x3F));
        }
        append(0x80 | (code >> 6 & 0x3F));
    }
    append(0x80 | (code & 0x3F));
}

std::size_t LengthUtf16(std::string_view text) noexcept {
    return UnitOfByte(text, text.size());
}

// A unit inside a pair gives the byte where its character begins, and one past the end gives the
// size of the text. For "a", U+1F600 and "b", units 1 and 2 both give byte 1, unit 3 gives byte 5
// and unit 9 gives 6.
std::size_t ByteOfUnit(std::string_view text, std::size_t unit) noexcept {
    std::size_t byte = 0;
    for (std::size_t units = 0; byte < text.size();) {
        const Utf8Character character = FirstCharacter(text.substr(byte));
        units += UnitsOf(character.code);
        if (units > unit) break;
        byte += character.size;
    }
    return byte;
}

// A byte inside a character counts that character in full.
std::size_t UnitOfByte(std::string_view text, std::size_t byte) noexcept {
    std::size_t units = 0;
    for (std::size_t at = 0; at < byte && at < text.size();) {
        const Utf8Character character = FirstCharacter(text.substr(at));
        units += UnitsOf(character.code);
        at += character.size;
    }
    return units;
}

std::string SubstringUtf16(std::string_view text, std::size_t start, std::size_t length) {
    // No text has more units than bytes.
    if (start > text.size() || length > text.size()) throw IndexOutOfRangeException();
    std::string result;
    const std::size_t end = start + length;
    std::size_t unit = 0;
    while (unit < end && !text.empty()) {
        const Utf8Character character = FirstCharacter(text);
        const std::size_t next = unit + UnitsOf(character.code);
        // A range may cut a pair at either side, and then only the half inside it is written. Of
        // U+1F600, start 0 and length 1 give the high half, start 1 and length 1 the low half.
        if (unit >= start) {
            if (next <= end) {
                result += text.substr(0, character.size);
            } else {
                AppendCharacter(result, HighHalf(character.code));
            }
        } else if (next > start && start < end) {
            AppendCharacter(result, LowHalf(character.code));
        }
        text.remove_prefix(character.size);
        unit = next;
    }
    // The text ran out before the range did; this is noticed only here, because its length is not
    // counted beforehand.
    if (unit < end) throw IndexOutOfRangeException();
    return result;
}

std::string SubstringUtf16(std::string_view text, std::size_t start) {
    const std::size_t length = LengthUtf16(text);
    if (start > length) throw IndexOutOfRangeException();
    return SubstringUtf16(text, start, length - start);
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    // Enough for any text, since no character has more units than bytes.
    units.reserve(text.size());
    while (!text.empty()) {
        const Utf8Character character = FirstCharacter(text);
        if (character.code > 0xFFFF) {
            units += HighHalf(character.code);
            units += LowHalf(character.code);
        } else {
            units += static_cast<char16_t>(character.code);
        }
        text.remove_prefix(character.size);
    }
    return units;
}

std::string FromUtf16(std::u16string_view units) {
    std::string text;
    text.reserve(units.size());
    for (std::size_t index = 0; index < units.size(); ++index) {
        if (units[index] < 0x80) {
            text += static_cast<char>(units[index]);
            continue;
        }
        const bool isPair =
            IsHighHalf(units[index]) && index + 1 < units.size() && IsLowHalf(units[index + 1]);
        // A half without its partner is stored alone, so ToUtf16 gives back the same units.
        AppendCharacter(text, isPair ? JoinHalves(units[index], units[index + 1]) : units[index]);
        if (isPair) ++index;
    }
    return text;
}

std::string ReplaceInvalidUtf8(std::string_view bytes) {
    std::string text;
    text.reserve(bytes.size());
    // Everything before `copied` is already in `text`. Valid stretches are thus appended in one
    // piece, either before the next repair or at the end.
    std::size_t copied = 0;
    for (std::size_t at = 0; at < bytes.size();) {
        const Utf8Character character = FirstCharacter(bytes.substr(at));
        // Two halves that stand side by side take more bytes than the character that they make.
        if (!character.isValid || character.size > 4) {
            text += bytes.substr(copied, at - copied);
            AppendCharacter(text, character.isValid ? character.code : kReplacement);
            copied = at + character.size;
        }
        at += character.size;
    }
    return text += bytes.substr(copied);
}

}  // namespace Varnis
