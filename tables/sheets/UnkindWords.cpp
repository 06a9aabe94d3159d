#include "tables/sheets/UnkindWords.h"

#include <algorithm>
#include <array>

#include "framework/core/util/TextOrder.h"
#include "framework/core/util/Utf16.h"

using namespace Varnis;

namespace Kavra::Data {

struct UnkindWords::Letter {
    char32_t Code;  // in lower case
    std::size_t Begin;
    std::size_t Size;  // in bytes
    bool IsApart;      // something stands between this letter and the one before
    bool BeginsWord;
};

namespace {

struct Range {
    char32_t First;
    char32_t Last;
};

// Characters that are invisible, or only change the letter before.
constexpr std::array kNothing{
    Range{0xAD, 0xAD},     Range{0x300, 0x36F},     Range{0x61C, 0x61C},   Range{0x180B, 0x180F},
    Range{0x200B, 0x200F}, Range{0x202A, 0x202E},   Range{0x2060, 0x206F}, Range{0xFE00, 0xFE0F},
    Range{0xFEFF, 0xFEFF}, Range{0xE0000, 0xE0FFF},
};
// Blanks, signs and small pictures, which stand between letters.
constexpr std::array kBetween{
    Range{0, '0' - 1},       Range{'9' + 1, 'A' - 1}, Range{'Z' + 1, 'a' - 1}, Range{'z' + 1, 0xBF},
    Range{0xD7, 0xD7},       Range{0xF7, 0xF7},       Range{0x2000, 0x206F},   Range{0x2190, 0x2BFF},
    Range{0x3000, 0x303F},   Range{0x30FB, 0x30FB},   Range{0xFE10, 0xFE6F},   Range{0xFF61, 0xFF65},
    Range{0x1F000, 0x1FAFF},
};
// Chinese characters are written without blanks between words, and one says as much as two other letters.
constexpr std::array kCharacters{Range{0x3400, 0x9FFF}, Range{0xF900, 0xFAFF}, Range{0x20000, 0x3FFFF}};

bool IsOf(const auto& ranges, char32_t letter) {
    return std::ranges::any_of(
        ranges, [&](const Range& range) { return range.First <= letter && letter <= range.Last; });
}

bool IsDigit(char32_t letter) {
    return letter >= '0' && letter <= '9';
}

// Turns letters that are as wide as Chinese ones into usual ones.
char32_t Narrow(char32_t letter) {
    return letter >= 0xFF01 && letter <= 0xFF5E ? letter - 0xFEE0 : letter;
}

// "TheCat" is two words, as are "cat5" and a Latin one beside a Chinese one.
bool AreTwoWords(char32_t letter, char32_t next) {
    return IsOf(kCharacters, letter) || IsOf(kCharacters, next) || IsDigit(letter) != IsDigit(next) ||
           (letter == ToLower(letter) && next != ToLower(next));
}

bool IsLong(const std::u32string& word) {
    constexpr auto kLong = 8;
    return std::ssize(word) +
               std::ranges::count_if(word, [](char32_t letter) { return IsOf(kCharacters, letter); }) >=
           kLong;
}

}  // namespace

std::vector<UnkindWords::Letter> UnkindWords::Read(std::string_view text) {
    std::vector<Letter> letters;
    bool isApart = true;
    char32_t last = 0;
    for (std::size_t begin = 0; begin < text.size();) {
        const Utf8Character next = FirstCharacter(text.substr(begin));
        const char32_t letter = Narrow(next.code);
        if (IsOf(kNothing, letter)) {
            // Ignored, as if it was not there.
        } else if (IsOf(kBetween, letter)) {
            isApart = true;
        } else {
            letters.push_back(
                {ToLower(letter), begin, next.size, isApart, isApart || AreTwoWords(last, letter)});
            isApart = false;
            last = letter;
        }
        begin += next.size;
    }
    return letters;
}

void UnkindWords::Insert(std::string_view word) {
    Insert(word, false);
}

void UnkindWords::Allow(std::string_view word) {
    Insert(word, true);
}

void UnkindWords::Insert(std::string_view word, bool isAllowed) {
    std::u32string letters;
    for (const Letter& letter : Read(word)) letters += letter.Code;
    if (letters.empty()) return;
    auto& group = words_[letters.front()];
    const auto place =
        std::ranges::find_if(group, [&](const Word& other) { return other.Letters.size() < letters.size(); });
    group.insert(place, {letters, IsLong(letters), isAllowed});
}

std::size_t UnkindWords::LengthAt(const std::vector<Letter>& letters, std::size_t first) const {
    const auto group = words_.find(letters[first].Code);
    if (group == words_.end()) return 0;
    for (const auto& [word, isLong, isAllowed] : group->second) {
        const std::size_t length = word.size(), end = first + length;
        if (end > letters.size()) continue;
        const auto begin = letters.begin() + static_cast<std::ptrdiff_t>(first);
        const auto behind = letters.begin() + static_cast<std::ptrdiff_t>(end);
        if (!std::equal(word.begin(), word.end(), begin, behind,
                        [](char32_t letter, const Letter& other) { return letter == other.Code; }))
            continue;
        // Something may stand between all of its letters, but not between some: "p e n" is a word, and "a pen
        // is" holds no bad one. A long word may be split anywhere, but then it has to be a whole one, too:
        // there is none in "the grass holes". Two letters with a gap mean nothing.
        const auto gaps = static_cast<std::size_t>(
            std::count_if(begin + 1, behind, [](const Letter& letter) { return letter.IsApart; }));
        const bool isWhole = begin->BeginsWord && (behind == letters.end() || behind->BeginsWord);
        const bool canBeSplit = isLong || (gaps == length - 1 && length > 2);
        if (gaps == 0 ? isLong || isWhole : isWhole && canBeSplit) return isAllowed ? 0 : length;
    }
    return 0;
}

bool UnkindWords::Contains(std::string_view text) const {
    const std::vector<Letter> letters = Read(text);
    for (std::size_t i = 0; i < letters.size(); ++i)
        if (LengthAt(letters, i) > 0) return true;
    return false;
}

std::string UnkindWords::Mask(std::string_view text) const {
    const std::vector<Letter> letters = Read(text);
    std::string masked;
    std::size_t copied = 0;
    for (std::size_t i = 0; i < letters.size();) {
        const std::size_t length = LengthAt(letters, i);
        for (std::size_t end = i + length; i < end; ++i) {
            masked.append(text.substr(copied, letters[i].Begin - copied)) += '*';
            copied = letters[i].Begin + letters[i].Size;
        }
        if (length == 0) ++i;
    }
    return masked.append(text.substr(copied));
}

}  // namespace Kavra::Data
