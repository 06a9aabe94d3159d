/*
 * Judges UTF-8 text character by character: CanBeSeen stops at the first visible one, while IsName
 * refuses at the first one that is neither visible nor a plain space. Both step through the view
 * by the size that FirstCharacter reports, and both rest on the table of invisible ranges. IsName
 * starts with CanBeSeen, so empty or blank text is never a name.
 */
#include "gate/server/Words.h"

#include <algorithm>
#include <array>

#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"

using namespace Varnis;

namespace Gate::Server::Words {

namespace {

struct Range {
    char32_t First;
    char32_t Last;
};

// Control characters, blanks of any width, and characters that only change those around them.
constexpr std::array kInvisible{
    Range{0, 0x20},          Range{0x7F, 0xA0},     Range{0xAD, 0xAD},     Range{0x34F, 0x34F},
    Range{0x61C, 0x61C},     Range{0x115F, 0x1160}, Range{0x1680, 0x1680}, Range{0x17B4, 0x17B5},
    Range{0x180B, 0x180F},   Range{0x2000, 0x200F}, Range{0x2028, 0x202F}, Range{0x205F, 0x206F},
    Range{0x2800, 0x2800},   Range{0x3000, 0x3000}, Range{0x3164, 0x3164}, Range{0xFE00, 0xFE0F},
    Range{0xFEFF, 0xFEFF},   Range{0xFFA0, 0xFFA0}, Range{0xFFF0, 0xFFFB}, Range{0x1D173, 0x1D17A},
    Range{0xE0000, 0xE0FFF},
};

bool IsVisible(char32_t letter) {
    return std::ranges::none_of(
        kInvisible, [&](const Range& range) { return range.First <= letter && letter <= range.Last; });
}

// A small picture can consist of several characters, with others between them that JoinsPictures knows.
bool IsPicture(char32_t letter) {
    return (letter >= 0x2190 && letter < 0x2800) || letter >= 0x1F000;
}
bool JoinsPictures(char32_t letter) {
    return letter == 0x200D || letter == 0xFE0F;
}

}  // namespace

bool CanBeSeen(std::string_view text) {
    while (!text.empty()) {
        const Utf8Character letter = FirstCharacter(text);
        if (IsVisible(letter.code)) return true;
        text.remove_prefix(letter.size);
    }
    return false;
}

bool IsName(std::string_view text) {
    if (!CanBeSeen(text)) return false;
    for (char32_t last = 0; !text.empty();) {
        const Utf8Character letter = FirstCharacter(text);
        text.remove_prefix(letter.size);
        // Both joiners lie in kInvisible and would be refused below. They pass only after a
        // picture and leave `last` as it is, so several in a row pass, too: 0x2764, 0xFE0F,
        // 0x200D, 0x1F525 is accepted, while the letter a followed by 0x200D is not.
        if (JoinsPictures(letter.code) && IsPicture(last)) continue;
        if (!IsVisible(letter.code) && letter.code != ' ') return false;
        last = letter.code;
    }
    return true;
}

bool AreSameName(std::string_view one, std::string_view other) {
    return CUtils::Trim(one) == CUtils::Trim(other);
}

}  // namespace Gate::Server::Words
