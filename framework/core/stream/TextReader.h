#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "framework/core/base/Text.h"

namespace Varnis::IO {

// Reads a text from its beginning to its end. Lengths count UTF-16 units.
class TextReader {
public:
    explicit TextReader(std::string_view text);

    // The next unit, or -1 at the end.
    std::int32_t Read();
    // The next `count` units, or as many as are left.
    std::string Read(std::int32_t count);
    // Reads everything before the next `separator` and skips the separator. When there is none, returns false
    // and moves to the end of the text.
    bool TryReadTo(char16_t separator, std::string& text);
    // The next line without its line break; null at the end.
    Text ReadLine();

    // The whole text.
    std::string ToString() const;

private:
    std::u16string_view Left() const { return std::u16string_view(units_).substr(position_); }

    std::u16string units_;
    std::size_t position_ = 0;
};

}  // namespace Varnis::IO
