#pragma once

#include <string>

#include "tools/art/ui/LineValues.h"

namespace Art {

// Collects the English of one component: "English" beside each text that is Chinese.
class EnglishSource {
public:
    using Line = Varnis::TextNode;

    // `component` is its package and path.
    EnglishSource(const LineValues& values, std::string component, Kui::LanguageTexts& texts)
        : values_(values), component_(std::move(component)), texts_(texts) {}

    // Takes the English of `text` from the lines of `parent`, under a key of this component. Refuses a
    // Chinese text without English.
    void Read(const Line& parent, const std::string& text, const std::string& key);

private:
    const LineValues& values_;
    const std::string component_;
    Kui::LanguageTexts& texts_;
};

}  // namespace Art
