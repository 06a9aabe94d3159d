/*
 * Cuts a text into elements at its separators and takes the outer brackets off an element that has
 * them. Each MoveNext scans from `next_`, notes the brackets and the separator that it meets, and
 * then chooses one of three forms: a region, a plain element or the rest of the text. Nested
 * regions stay whole, so a caller reads them with another iterator.
 */
#include "framework/reflect/text/TextRegionIterator.h"

#include "framework/core/base/DepthLimit.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Utf16.h"
#include "framework/reflect/text/BaseParserAdapter.h"

namespace Varnis {

namespace {

constexpr std::size_t None = std::string_view::npos;

}  // namespace

bool TextRegionIterator::MoveNext() {
    if (next_ >= text_.size()) return false;

    int depth = 0;
    std::size_t open = None;       // the first
    std::size_t close = None;      // the last
    std::size_t separator = None;  // the first, inside brackets too
    for (std::size_t position = next_; position < text_.size(); position = EndOf(position)) {
        const char32_t character = FirstCharacter(text_.substr(position)).code;
        if (character == BaseParserAdapter::REGION_L) {
            if (open == None) open = position;
            if (++depth > DepthLimit) throw FormatException("Too many open brackets.");
        } else if (character == BaseParserAdapter::REGION_R) {
            close = position;
            if (--depth < 1) break;
        } else if (character == BaseParserAdapter::SEPARATOR) {
            if (separator == None) separator = position;
            if (depth < 1) break;
        }
    }

    // In "{b,{c}},d" `open` is 0 and `close` is 6, which gives "b,{c}"; the separator at 7 puts
    // `next_` at 8.
    if (open != None && close != None && depth == 0) {
        const std::size_t begin = EndOf(open);
        current_ = text_.substr(begin, close - begin);
        separator = FindSeparator(EndOf(close));
        next_ = EndOf(separator != None ? separator : close);
    } else if (separator != None) {
        // Also reached when a bracket stays open: "{a,b" gives "{a" and then "b".
        current_ = text_.substr(next_, separator - next_);
        next_ = EndOf(separator);
    } else {
        current_ = text_.substr(next_);
        next_ = text_.size();
    }
    return true;
}

std::size_t TextRegionIterator::FindSeparator(std::size_t position) {
    // Positions only grow, so a result at or after `position` is still the first one. A failed
    // search leaves npos, which stops further searches.
    if (separator_ < position)
        separator_ = text_.find(FromUtf16({&BaseParserAdapter::SEPARATOR, 1}), position);
    return separator_;
}

std::size_t TextRegionIterator::EndOf(std::size_t position) const {
    // Sizes count bytes, and one character may take several.
    return position + FirstCharacter(text_.substr(position)).size;
}

}  // namespace Varnis
