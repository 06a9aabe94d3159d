#include "app/ui/tips/HintSystem.h"

#include <queue>

#include "framework/core/util/Utf16.h"

namespace Quen {

std::shared_ptr<HintSystem::TrieNode> HintSystem::Find(std::string_view tag) const {
    std::shared_ptr<TrieNode> node = root_;
    for (const char16_t character : Varnis::ToUtf16(tag)) {
        node = node->Children.Get(character);
        if (!node) return nullptr;
    }
    return node;
}

void HintSystem::Pin(std::string_view tag) {
    std::shared_ptr<TrieNode> node = root_;
    for (const char16_t character : Varnis::ToUtf16(tag)) {
        std::shared_ptr<TrieNode> child = node->Children.Get(character);
        if (!child) node->Children.Add(character, child = std::make_shared<TrieNode>());
        node = child;
    }
    node->IsEndOfWord = true;
    node->HasNewContent = true;
}

void HintSystem::UnPin(std::string_view tag) {
    const std::shared_ptr<TrieNode> node = Find(tag);
    if (!node || !node->IsEndOfWord) return;
    node->IsEndOfWord = false;
    node->HasNewContent = false;
}

bool HintSystem::Contains(std::string_view tag) const {
    const std::shared_ptr<TrieNode> node = Find(tag);
    return node && node->IsEndOfWord;
}

bool HintSystem::HasNewContent(std::string_view tag) const {
    const std::shared_ptr<TrieNode> node = Find(tag);
    return node && node->HasNewContent;
}

void HintSystem::ClearNewContent(std::string_view tag) {
    if (const std::shared_ptr<TrieNode> node = Find(tag)) node->HasNewContent = false;
}

int HintSystem::CountNewContent() const {
    int count = 0;
    std::queue<const TrieNode*> open;
    for (open.push(root_.get()); !open.empty(); open.pop()) {
        count += open.front()->HasNewContent;
        for (const auto& [character, child] : open.front()->Children) open.push(child.get());
    }
    return count;
}

}  // namespace Quen
