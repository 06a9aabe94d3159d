#pragma once

#include <cstddef>
#include <string_view>

namespace Varnis {

// The elements of a text with brackets, one after another: "a,{b,{c}},d" has the elements "a", "b,{c}" and
// "d". The brackets and the separator are those of BaseParserAdapter. Spaces stay, and nothing can be
// escaped.
//
//     for (TextRegionIterator region(text); region.MoveNext();) Use(region.Current());
//
// Text before a bracket, or between a bracket and the next separator, is dropped. A bracket without its
// counterpart is an ordinary character. A separator at the end starts no further element, and an empty text
// has no elements. More than DepthLimit open brackets raise FormatException.
class TextRegionIterator {
public:
    // The text must outlive the iterator and all views that it returns.
    explicit TextRegionIterator(std::string_view text) : text_(text) {}

    bool MoveNext();
    // Empty before the first MoveNext.
    std::string_view Current() const noexcept { return current_; }

    // Back to the beginning.
    void Reset() { *this = TextRegionIterator(text_); }

private:
    // The first separator from `position` on.
    std::size_t FindSeparator(std::size_t position);
    // The end of the character that begins at `position`.
    std::size_t EndOf(std::size_t position) const;

    std::string_view text_;
    std::string_view current_;
    std::size_t next_ = 0;
    // The last result of FindSeparator, so that no part of a text is searched twice.
    std::size_t separator_ = 0;
};

}  // namespace Varnis
