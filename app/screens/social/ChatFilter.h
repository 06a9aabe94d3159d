#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Quen {

// Puts a star in the place of each letter of a word that nobody wants to read. A word counts where it stands
// in one piece, in letters of either case.
class ChatFilter {
public:
    explicit ChatFilter(const std::vector<std::string>& words);

    std::string Mask(std::string_view text) const;

private:
    // By their first letters, the longest one first.
    std::map<char16_t, std::vector<std::u16string>> words_;
};

}  // namespace Quen
