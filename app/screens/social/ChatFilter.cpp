#include "app/screens/social/ChatFilter.h"

#include <algorithm>

#include "framework/core/util/TextOrder.h"
#include "framework/core/util/Utf16.h"

namespace Quen {

namespace {

std::u16string LowerCase(std::string_view text) {
    std::u16string letters = Varnis::ToUtf16(text);
    for (char16_t& letter : letters) letter = static_cast<char16_t>(Varnis::ToLower(letter));
    return letters;
}

}  // namespace

ChatFilter::ChatFilter(const std::vector<std::string>& words) {
    for (const std::string& word : words) {
        const std::u16string letters = LowerCase(word);
        if (!letters.empty()) words_[letters.front()].push_back(letters);
    }
    for (auto& [letter, group] : words_)
        std::ranges::sort(group, std::ranges::greater(), &std::u16string::size);
}

std::string ChatFilter::Mask(std::string_view text) const {
    const std::u16string letters = LowerCase(text);
    std::u16string masked;
    for (std::size_t i = 0; i < letters.size();) {
        const auto group = words_.find(letters[i]);
        const std::u16string* found = nullptr;
        if (group != words_.end())
            for (const std::u16string& word : group->second)
                if (found == nullptr && letters.compare(i, word.size(), word) == 0) found = &word;
        if (found != nullptr) {
            if (masked.empty()) masked = Varnis::ToUtf16(text);
            std::fill_n(masked.begin() + static_cast<std::ptrdiff_t>(i), found->size(), u'*');
        }
        i += found != nullptr ? found->size() : 1;
    }
    return masked.empty() ? std::string(text) : Varnis::FromUtf16(masked);
}

}  // namespace Quen
