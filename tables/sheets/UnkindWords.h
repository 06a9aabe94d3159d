#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/collections/HashMap.h"
#include "framework/io/LanguageManager.h"

namespace Kavra::Data {

// Finds words that players must not show to others. A word is found in letters of either case and any width,
// and also with something between all of its letters. Short words are also part of harmless ones ("class"),
// so they are only found as words of their own; long ones are found anywhere.
class UnkindWords {
public:
    UnkindWords() = default;
    // Takes the texts "ban_1", "ban_2" and so on from all languages, since players of all languages meet.
    explicit UnkindWords(
        const Varnis::HashMap<Varnis::Text, Varnis::Ref<Varnis::LanguageManager>>& languages);

    void Insert(std::string_view word);

    bool Contains(std::string_view text) const;
    // The text with a star in place of each letter of such words.
    std::string Mask(std::string_view text) const;

private:
    struct Letter;
    struct Word {
        std::u32string Letters;
        bool IsLong;
    };

    static std::vector<Letter> Read(std::string_view text);
    // The length of the longest word in the list that begins at `first`; 0 when there is none.
    std::size_t LengthAt(const std::vector<Letter>& letters, std::size_t first) const;

    // The words by their first letters, the longest one first.
    std::map<char32_t, std::vector<Word>> words_;
};

}  // namespace Kavra::Data
