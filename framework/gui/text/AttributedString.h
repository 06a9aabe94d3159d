#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/gui/text/TextAttribute.h"

namespace Varnis::GUI::RichText {

// A text with an attribute for each letter. Positions and lengths count UTF-16 units.
//
// Letters that were appended together share one attribute object. A change to it changes all of them, in
// every string that contains them.
class AttributedString {
public:
    using Attribute = Ref<TextAttribute>;

    AttributedString() = default;
    AttributedString(const Text& text, const Attribute& ta) { Append(text, ta); }

    AttributedString& Append(const Text& other, const Attribute& ta);
    AttributedString& Append(const AttributedString& other);
    // Uses the attribute of the last letter; an empty string gets white letters.
    AttributedString& Append(const Text& other);

    // False, and nothing changes, if the range reaches beyond the end.
    bool SetAttribute(int index, int len, const Attribute& ta);
    // Combines the attributes of the letters with another one. Letters outside the range that share these
    // attribute objects change as well.
    void AddAttribute(const TextAttribute& attribute, bool isCover) {
        AddAttribute(attribute, 0, Length(), isCover);
    }
    void AddAttribute(const TextAttribute& attribute, int beginIndex, int count, bool isCover);

    void DeleteString(int beginIndex, int count);
    void ClearString();

    int Length() const noexcept { return static_cast<int>(text_.size()); }
    const std::u16string& Units() const noexcept { return text_; }
    std::string ToString() const;
    std::string Substring(int start) const { return Substring(start, Length() - start); }
    std::string Substring(int start, int count) const;
    // Return 0 and null behind the end.
    char16_t GetChar(int index) const;
    Attribute GetAttribute(int index) const;

    // Calls action(start, count, attribute) for each run of letters that look the same.
    void ForEachAttributesText(const std::function<void(int, int, const Attribute&)>& action) const;

    // Whether both have the same letters, which look the same.
    bool operator==(const AttributedString& other) const;
    // A copy in which no letter shares its attribute with another.
    AttributedString Clone() const;

private:
    std::size_t Range(int beginIndex, int count) const;

    std::u16string text_;
    std::vector<Attribute> attributes_;
};

}  // namespace Varnis::GUI::RichText
