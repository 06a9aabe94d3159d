#include "platform/fonts/Characters.h"

namespace Fonts {

Character FirstCharacter(std::string_view text) noexcept {
    constexpr char32_t replacement = 0xFFFD;
    constexpr char32_t least[] = {0, 0, 0x80, 0x800, 0x10000};
    const auto byteAt = [text](std::size_t index) { return static_cast<unsigned char>(text[index]); };

    const unsigned lead = byteAt(0);
    if (lead < 0x80) return {lead, 1, 1};
    const std::uint8_t size = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
    if (lead < 0xC0 || lead > 0xF4 || text.size() < size) return {replacement, 1, 1};
    char32_t code = lead & (0x7Fu >> size);
    for (std::size_t index = 1; index < size; ++index) {
        if ((byteAt(index) & 0xC0) != 0x80) return {replacement, 1, 1};
        code = code << 6 | (byteAt(index) & 0x3Fu);
    }
    if (code < least[size] || code > 0x10FFFF) return {replacement, 1, 1};
    const bool isHalf = code >= 0xD800 && code <= 0xDFFF;
    return {isHalf ? replacement : code, size, static_cast<std::uint8_t>(code > 0xFFFF ? 2 : 1)};
}

}  // namespace Fonts
