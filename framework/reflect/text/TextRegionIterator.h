#pragma once

#include <cstddef>
#include <string_view>

namespace Varnis {

// The elements of a bracketed text, one after another: "a,{b,{c}},d" holds "a", "b,{c}" and "d". The marks
// are those of BaseParserAdapter. Nothing is trimmed, and nothing can be escaped.
//
//     for (TextRegionIterator region(text); region.MoveNext();) Use(region.Current());
//
// What stands before a bracket, or between one and the next separator, is dropped. A bracket without its
// counterpart is an ordinary character. A separator at the end starts no further element, and an empty text
// has none. More than DepthLimit open brackets raise FormatException.
class TextRegionIterator {
public:
    // The text must outlive the iterator and what it gives.
    explicit TextRegionIterator(std::string_view text) : text_(text) {}

    bool MoveNext();
    // Empty before the first step.
    std::string_view Current() const noexcept { return current_; }

    // Back to the beginning.
    void Reset() { *this = TextRegionIterator(text_); }

private:
    // The first separator from there on.
    std::size_t FindSeparator(std::size_t position);
    // Where the character ends that stands there.
    std::size_t EndOf(std::size_t position) const;

    std::string_view text_;
    std::string_view current_;
    std::size_t next_ = 0;
    // The last answer of FindSeparator, so that no part of a text is searched twice.
    std::size_t separator_ = 0;
};

}  // namespace Varnis
