#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Kavra::Data {

// Finds words that players must not show to others. A word is found in letters of either case and any width,
// and also with something between all of its letters. Short words are also part of harmless ones ("class"),
// so they are only found as words of their own. Long ones, of eight letters or four Chinese characters, are
// found anywhere. LoadUnkindWords gives those of the game.
class UnkindWords {
public:
    void Insert(std::string_view word);
    // A harmless word that begins with an unkind one.
    void Allow(std::string_view word);

    bool Contains(std::string_view text) const;
    // The text with a star in place of each letter of such words.
    std::string Mask(std::string_view text) const;

private:
    struct Letter;
    struct Word {
        std::u32string Letters;
        bool IsLong;
        bool IsAllowed;
    };

    void Insert(std::string_view word, bool isAllowed);
    static std::vector<Letter> Read(std::string_view text);
    // The length of the longest word in the list that begins at `first`; 0 when there is none, or when it is
    // an allowed one.
    std::size_t LengthAt(const std::vector<Letter>& letters, std::size_t first) const;

    // The words by their first letters, the longest one first.
    std::map<char32_t, std::vector<Word>> words_;
};

}  // namespace Kavra::Data
