/*
 * Reads UTF-8 from the front of a text, one character at a time. FirstStored decodes and checks
 * the bytes, FirstCharacter replaces halves of pairs, and FirstPicture repeats that to find where
 * a visible unit ends. Bad bytes are stepped over singly, so reading can go on behind them.
 */
#include "platform/fonts/Characters.h"

namespace Fonts {

namespace {

constexpr char32_t Replacement = 0xFFFD;

}  // namespace

Character FirstStored(std::string_view text) noexcept {
    // The least code for each size, to refuse longer forms than needed: C0 80 gives 0, which is
    // below 0x80.
    constexpr char32_t least[] = {0, 0, 0x80, 0x800, 0x10000};
    const auto byteAt = [text](std::size_t index) { return static_cast<unsigned char>(text[index]); };

    const unsigned lead = byteAt(0);
    if (lead < 0x80) return {lead, 1, 1};
    const std::uint8_t size = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
    if (lead < 0xC0 || lead > 0xF4 || text.size() < size) return {Replacement, 1, 1};
    // Keeps the payload of the lead byte: E2 82 AC gives 2, then 0x82, then 0x20AC.
    char32_t code = lead & (0x7Fu >> size);
    for (std::size_t index = 1; index < size; ++index) {
        if ((byteAt(index) & 0xC0) != 0x80) return {Replacement, 1, 1};
        code = code << 6 | (byteAt(index) & 0x3Fu);
    }
    if (code < least[size] || code > 0x10FFFF) return {Replacement, 1, 1};
    return {code, size, static_cast<std::uint8_t>(code > 0xFFFF ? 2 : 1)};
}

Character FirstCharacter(std::string_view text) noexcept {
    Character first = FirstStored(text);
    const bool isHalf = first.Code >= 0xD800 && first.Code <= 0xDFFF;
    if (isHalf) first.Code = Replacement;
    return first;
}

bool IsPart(char32_t character) noexcept {
    const auto isIn = [character](char32_t first, char32_t last) {
        return character >= first && character <= last;
    };
    return isIn(0x300, 0x36F) || character == 0x20E3 || isIn(0xFE00, 0xFE0F) || isIn(0x1F3FB, 0x1F3FF) ||
           isIn(0xE0020, 0xE007F) || isIn(0xE0100, 0xE01EF);
}

std::size_t FirstPicture(std::string_view text) noexcept {
    constexpr char32_t joiner = 0x200D;
    const auto isHalfFlag = [](char32_t code) { return code >= 0x1F1E6 && code <= 0x1F1FF; };
    std::size_t size = 0;
    char32_t before = 0;
    bool isFlag = false;
    while (size < text.size()) {
        const Character next = FirstCharacter(text.substr(size));
        // A flag takes just two halves. With four in a row, isFlag stops the third from joining,
        // so the first picture ends after 8 bytes.
        const bool isSecondHalf = isHalfFlag(before) && isHalfFlag(next.Code) && !isFlag;
        const bool belongs = size == 0 || IsPart(next.Code) || next.Code == joiner || before == joiner;
        if (!belongs && !isSecondHalf) break;
        isFlag |= isSecondHalf;
        before = next.Code;
        size += next.Bytes;
    }
    return size;
}

}  // namespace Fonts
