#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/collections/HashMap.h"
#include "framework/io/LanguageManager.h"

namespace Kavra::Data {

// Words that nobody may show to others. They count in letters of either case and any width, and also with
// something between all of their letters. Short ones stand in honest words ("class"), so they count only as
// words of their own; long ones do wherever they are.
class UnkindWords {
public:
    UnkindWords() = default;
    // "ban_1" and those that follow, in every language: players of all of them meet.
    explicit UnkindWords(
        const Varnis::HashMap<Varnis::Text, Varnis::Ref<Varnis::LanguageManager>>& languages);

    void Insert(std::string_view word);

    bool Contains(std::string_view text) const;
    // With a star in the place of each of their letters.
    std::string Mask(std::string_view text) const;

private:
    struct Letter;
    struct Word {
        std::u32string Letters;
        bool IsLong;
    };

    static std::vector<Letter> Read(std::string_view text);
    // How many letters the longest word has that begins with this one; 0 without any.
    std::size_t LengthAt(const std::vector<Letter>& letters, std::size_t first) const;

    // By their first letters, the longest one first.
    std::map<char32_t, std::vector<Word>> words_;
};

}  // namespace Kavra::Data
