/*
 * Compares texts and puts them in lower case by a fixed table instead of the locale. The
 * operations on texts walk their views from the front: Take decodes and removes one character, and
 * ToLower for a single letter looks up its other form. Take needs a text that is not empty, which
 * each loop checks first.
 */
#include "framework/core/util/TextOrder.h"

#include <algorithm>
#include <iterator>

#include "framework/core/util/Utf16.h"

namespace Varnis {

namespace {

// Upper-case letters, in ascending order, and how far behind them their lower-case forms stand.
struct CaseRange {
    char32_t first;
    char32_t last;
    std::int32_t distance;
    std::uint32_t step = 1;  // 2 where both forms alternate
};

// The ranges must stay ascending and must not overlap, because ToLower searches them by their last
// letter.
constexpr CaseRange kUpperCase[] = {
    // Latin
    {0x41, 0x5A, 32},
    {0xC0, 0xD6, 32},
    {0xD8, 0xDE, 32},
    {0x100, 0x12E, 1, 2},
    {0x132, 0x136, 1, 2},
    {0x139, 0x147, 1, 2},
    {0x14A, 0x176, 1, 2},
    {0x178, 0x178, -121},
    {0x179, 0x17D, 1, 2},
    {0x1A0, 0x1A4, 1, 2},
    {0x1AF, 0x1AF, 1},
    {0x1CD, 0x1DB, 1, 2},
    {0x1F8, 0x21E, 1, 2},
    // Greek
    {0x386, 0x386, 38},
    {0x388, 0x38A, 37},
    {0x38C, 0x38C, 64},
    {0x38E, 0x38F, 63},
    {0x391, 0x3A1, 32},
    {0x3A3, 0x3AB, 32},
    // Cyrillic
    {0x400, 0x40F, 80},
    {0x410, 0x42F, 32},
    {0x48A, 0x4BE, 1, 2},
    {0x4C1, 0x4CD, 1, 2},
    {0x4D0, 0x52E, 1, 2},
    // Armenian
    {0x531, 0x556, 48},
    // Latin with further marks, Roman numerals, full-width Latin
    {0x1E00, 0x1E94, 1, 2},
    {0x1EA0, 0x1EFE, 1, 2},
    {0x2160, 0x216F, 16},
    {0xFF21, 0xFF3A, 32}};

char32_t Take(std::string_view& text) {
    const Utf8Character character = FirstCharacter(text);
    text.remove_prefix(character.size);
    return character.code;
}

}  // namespace

char32_t ToLower(char32_t letter) noexcept {
    if (letter < 0x80) return letter >= 'A' && letter <= 'Z' ? letter + 32 : letter;
    // Finds the first range that does not end before the letter. The letter may still lie in the
    // gap in front of it or, with step 2, be a lower-case form: U+0101 has offset 1 in the range
    // from U+0100 and stays as it is.
    const CaseRange* range = std::lower_bound(std::begin(kUpperCase), std::end(kUpperCase), letter,
                                              [](const CaseRange& r, char32_t c) { return r.last < c; });
    const bool isUpper =
        range != std::end(kUpperCase) && letter >= range->first && (letter - range->first) % range->step == 0;
    // A negative distance works through unsigned wrap-around: U+0178 minus 121 is U+00FF.
    return isUpper ? letter + static_cast<char32_t>(range->distance) : letter;
}

std::string ToLower(std::string_view text) {
    std::string lower;
    lower.reserve(text.size());
    while (!text.empty()) {
        const std::string_view before = text;
        const char32_t letter = Take(text);
        if (ToLower(letter) != letter) {
            AppendCharacter(lower, ToLower(letter));
        } else {
            // Copies the original bytes instead of encoding the character anew, so bytes that are
            // no UTF-8 survive unchanged.
            lower += before.substr(0, before.size() - text.size());
        }
    }
    return lower;
}

int CompareText(std::string_view a, std::string_view b) noexcept {
    int tie = 0;
    std::string_view restOfA = a;
    std::string_view restOfB = b;
    while (!restOfA.empty() && !restOfB.empty()) {
        const char32_t left = Take(restOfA);
        const char32_t right = Take(restOfB);
        if (left == right) continue;
        const char32_t lowerLeft = ToLower(left);
        const char32_t lowerRight = ToLower(right);
        if (lowerLeft != lowerRight) return lowerLeft < lowerRight ? -1 : 1;
        // Only the first difference in case is kept, and it counts only if nothing else differs:
        // "aB" comes before "Ab", but "A" comes before "ab" because it is shorter.
        if (tie == 0) tie = left == lowerLeft ? -1 : 1;
    }
    if (!restOfA.empty() || !restOfB.empty()) return restOfA.empty() ? -1 : 1;
    // Texts may decode alike although their bytes differ; comparing the bytes keeps 0 for
    // identical texts.
    return tie != 0 ? tie : a.compare(b);
}

bool EqualsIgnoreCase(std::string_view a, std::string_view b) noexcept {
    while (!a.empty() && !b.empty()) {
        if (ToLower(Take(a)) != ToLower(Take(b))) return false;
    }
    return a.empty() && b.empty();
}

bool StartsWithIgnoreCase(std::string_view text, std::string_view beginning) noexcept {
    while (!text.empty() && !beginning.empty()) {
        if (ToLower(Take(text)) != ToLower(Take(beginning))) return false;
    }
    return beginning.empty();
}

}  // namespace Varnis
