/*
 * Stores the English that stands beside a text under "component/key", and refuses a text with
 * Chinese characters that has none.
 */
#include "tools/art/ui/EnglishSource.h"

#include "framework/core/util/Utf16.h"

namespace Art {

namespace {

bool HasChinese(std::string_view text) {
    while (!text.empty()) {
        const Varnis::Utf8Character first = Varnis::FirstCharacter(text);
        if (first.code >= 0x2E80 && first.code < 0xFB00) return true;
        text.remove_prefix(first.size);
    }
    return false;
}

}  // namespace

// A Chinese `text` has to come from a Text or Prompt line of `parent`, because the refusal points
// at one of these. English is stored even when `text` has no Chinese.
void EnglishSource::Read(const Line& parent, const std::string& text, const std::string& key) {
    const auto find = [&](std::string_view name) { return LineValues::Find(parent.Parts, name); };
    if (const Line* const english = find("English"))
        texts_[component_ + "/" + key] = LineValues::TextOf(*english);
    else if (HasChinese(text))
        Refuse(values_.At(find("Text") ? *find("Text") : *find("Prompt")),
               "this text needs its English in the next line");
}

}  // namespace Art
