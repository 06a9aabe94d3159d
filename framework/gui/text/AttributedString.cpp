/*
 * Edits a UTF-16 text together with a list that holds one attribute reference for each unit. The
 * edits keep both equally long, because the other methods use one index for the two. Range checks
 * a caller's positions and throws before anything has changed. AddAttribute changes the attribute
 * objects in place; the other edits add, replace or remove references.
 */
#include "framework/gui/text/AttributedString.h"

#include <algorithm>

#include "framework/core/util/Utf16.h"

namespace Varnis::GUI::RichText {

namespace {

bool AreAlike(const Ref<TextAttribute>& a, const Ref<TextAttribute>& b) {
    return a == b || (a && b && *a == *b);
}

}  // namespace

AttributedString& AttributedString::Append(const Text& other, const Attribute& ta) {
    text_ += ToUtf16(other);
    attributes_.resize(text_.size(), ta);
    return *this;
}

AttributedString& AttributedString::Append(const AttributedString& other) {
    // `other` may be this string itself.
    const std::vector<Attribute> added = other.attributes_;
    text_ += std::u16string(other.text_);
    attributes_.insert(attributes_.end(), added.begin(), added.end());
    return *this;
}

AttributedString& AttributedString::Append(const Text& other) {
    // The copy keeps the argument from pointing into attributes_, which the other overload
    // resizes.
    if (!attributes_.empty()) return Append(other, Attribute(attributes_.back()));
    return Append(other, MakeRef<TextAttribute>(
                             TextAttribute{.fontColor = Display::Color::COLOR_WHITE, .fontSize = 12}));
}

bool AttributedString::SetAttribute(int index, int len, const Attribute& ta) {
    // The sum is taken in 64 bits, so a large index cannot wrap round. A negative index can pass
    // this test and then, if len is positive, makes Range throw.
    if (std::int64_t{index} + len > Length()) return false;
    if (len <= 0) return true;
    const auto begin = attributes_.begin() + static_cast<std::ptrdiff_t>(Range(index, len));
    std::fill_n(begin, len, ta);
    return true;
}

void AttributedString::AddAttribute(const TextAttribute& attribute, int beginIndex, int count, bool isCover) {
    if (count <= 0) return;
    // `attribute` may be one of those that change.
    const TextAttribute added = attribute;
    const std::size_t begin = Range(beginIndex, count);
    for (std::size_t i = begin; i < begin + static_cast<std::size_t>(count); ++i)
        attributes_[i]->Combine(added, isCover);
}

void AttributedString::DeleteString(int beginIndex, int count) {
    const std::size_t begin = Range(beginIndex, count);
    text_.erase(begin, static_cast<std::size_t>(count));
    const auto first = attributes_.begin() + static_cast<std::ptrdiff_t>(begin);
    attributes_.erase(first, first + count);
}

void AttributedString::ClearString() {
    text_.clear();
    attributes_.clear();
}

std::string AttributedString::ToString() const {
    return FromUtf16(text_);
}

std::string AttributedString::Substring(int start, int count) const {
    return FromUtf16(std::u16string_view(text_).substr(Range(start, count), static_cast<std::size_t>(count)));
}

char16_t AttributedString::GetChar(int index) const {
    // A negative index is not treated like one behind the end: it reaches Range, which throws.
    return index < Length() ? text_[Range(index, 1)] : u'\0';
}

AttributedString::Attribute AttributedString::GetAttribute(int index) const {
    return index < Length() ? attributes_[Range(index, 1)] : nullptr;
}

// Each letter is compared with the first of its run: attributes A, A, B lead to action(0, 2, A)
// and action(2, 1, B).
void AttributedString::ForEachAttributesText(
    const std::function<void(int, int, const Attribute&)>& action) const {
    for (std::size_t start = 0, end; start < attributes_.size(); start = end) {
        const Attribute first = attributes_[start];
        end = start + 1;
        while (end < attributes_.size() && AreAlike(first, attributes_[end])) ++end;
        action(static_cast<int>(start), static_cast<int>(end - start), first);
    }
}

bool AttributedString::operator==(const AttributedString& other) const {
    if (text_ != other.text_) return false;
    // Equal texts mean equally long attribute lists, so the index is valid for both.
    for (std::size_t i = 0; i < attributes_.size(); ++i) {
        // Neighbours mostly share their attribute.
        const bool isKnown =
            i > 0 && attributes_[i] == attributes_[i - 1] && other.attributes_[i] == other.attributes_[i - 1];
        // A known pair was found alike one step earlier, or the loop would have returned, so long
        // runs cost just pointer comparisons.
        if (!isKnown && !AreAlike(attributes_[i], other.attributes_[i])) return false;
    }
    return true;
}

AttributedString AttributedString::Clone() const {
    AttributedString clone = *this;
    for (Attribute& attribute : clone.attributes_)
        if (attribute) attribute = MakeRef<TextAttribute>(*attribute);
    return clone;
}

std::size_t AttributedString::Range(int beginIndex, int count) const {
    // An empty range right at the end is allowed: with a length of 5, (5, 0) passes and (5, 1)
    // throws.
    if (beginIndex < 0 || count < 0 || std::int64_t{beginIndex} + count > Length())
        throw IndexOutOfRangeException();
    return static_cast<std::size_t>(beginIndex);
}

}  // namespace Varnis::GUI::RichText
