#pragma once

#include <map>
#include <string_view>

namespace Kavra::Data {

// Words that nobody may write, also not with other letters between theirs.
class BanWords {
public:
    void Insert(std::string_view word);

    // One walk through the text: it goes on with a letter that follows in some word, and passes over all
    // others. It never begins anew, so of "ab" and "cd" it misses the second in "acd".
    bool Contains(std::string_view text) const;

private:
    struct Node {
        std::map<char16_t, Node> Children;
        bool IsEnd = false;
    };

    Node root_;
};

}  // namespace Kavra::Data
