#include "client/data/BanWords.h"

#include "framework/core/util/Utf16.h"

namespace Kavra::Data {

void BanWords::Insert(std::string_view word) {
    Node* node = &root_;
    for (const char16_t letter : Varnis::ToUtf16(word)) node = &node->Children[letter];
    node->IsEnd = true;
}

bool BanWords::Contains(std::string_view text) const {
    const Node* node = &root_;
    for (const char16_t letter : Varnis::ToUtf16(text)) {
        const auto next = node->Children.find(letter);
        if (next == node->Children.end()) continue;
        node = &next->second;
        if (node->IsEnd) return true;
    }
    return false;
}

}  // namespace Kavra::Data
