#pragma once

#include <memory>
#include <string_view>

#include "framework/core/collections/HashMap.h"

namespace Quen {

// Tags that are pinned, and which of them have something new. The tags are stored as a tree with a node for
// each UTF-16 unit, so tags that begin alike share nodes. The empty tag is the root.
//
//     hints.Pin("shop/hats");
//     dot->SetVisible(hints.HasNewContent("shop/hats"));
class HintSystem {
public:
    // Pins a tag, and marks it as new.
    void Pin(std::string_view tag);
    // Removes this tag only, not longer ones that begin with it.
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

    // Null when neither this tag nor a longer one was ever pinned.
    std::shared_ptr<TrieNode> Find(std::string_view tag) const;

    const std::shared_ptr<TrieNode> root_ = std::make_shared<TrieNode>();
};

}  // namespace Quen
