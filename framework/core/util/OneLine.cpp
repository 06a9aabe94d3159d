/*
 * Copies short printable ASCII unchanged and rebuilds any other text character by character,
 * replacing what does not belong on a line until the limit is reached.
 */
#include "framework/core/util/OneLine.h"

#include <algorithm>

#include "framework/core/util/Utf16.h"

namespace Varnis {

namespace {

bool IsControl(char32_t code) {
    const auto isBetween = [code](char32_t first, char32_t last) { return first <= code && code <= last; };
    return code < ' ' || isBetween(0x7f, 0x9f) || isBetween(0x2028, 0x202e) || isBetween(0x2066, 0x2069);
}

}  // namespace

std::string OneLine(std::string_view typed, std::size_t longest) {
    // Most texts need no change.
    const auto isPlain = [](char letter) { return letter >= ' ' && letter <= '~'; };
    // In ASCII each byte is one UTF-16 unit, so the byte count can be compared with the limit.
    if (typed.size() <= longest && std::ranges::all_of(typed, isPlain)) return std::string(typed);
    std::string line;
    for (std::size_t units = 0; !typed.empty();) {
        const Utf8Character character = FirstCharacter(typed);
        units += character.code > 0xffff ? 2 : 1;
        // Stops before the character that would pass the limit, so a surrogate pair is never cut
        // in half.
        if (units > longest) break;
        typed.remove_prefix(character.size);
        AppendCharacter(line, !character.isValid          ? U'\ufffd'
                              : IsControl(character.code) ? U' '
                                                          : character.code);
    }
    return line;
}

}  // namespace Varnis
