#pragma once

#include <memory>
#include <string_view>

#include "framework/core/collections/HashMap.h"

namespace Quen {

// Which tags are pinned, and which of them have something new. Tags that begin alike share the nodes of that
// beginning, one for each 16-bit character; the empty tag ends at the root.
//
//     hints.Pin("shop/hats");
//     dot->SetVisible(hints.HasNewContent("shop/hats"));
class HintSystem {
public:
    // With something new.
    void Pin(std::string_view tag);
    // Only what was pinned itself.
    void UnPin(std::string_view tag);
    bool Contains(std::string_view tag) const;
    bool HasNewContent(std::string_view tag) const;
    void ClearNewContent(std::string_view tag);
    int CountNewContent() const;

private:
    struct TrieNode {
        Varnis::HashMap<char16_t, std::shared_ptr<TrieNode>> Children;
        bool IsEndOfWord = false;
        bool HasNewContent = false;
    };

    // Null when no tag leads there.
    std::shared_ptr<TrieNode> Find(std::string_view tag) const;

    const std::shared_ptr<TrieNode> root_ = std::make_shared<TrieNode>();
};

}  // namespace Quen
