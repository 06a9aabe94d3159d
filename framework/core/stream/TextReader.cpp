#include "framework/core/stream/TextReader.h"

#include <algorithm>

#include "framework/core/util/Utf16.h"

namespace Varnis::IO {

TextReader::TextReader(std::string_view text) : units_(ToUtf16(text)) {}

std::int32_t TextReader::Read() {
    return position_ < units_.size() ? units_[position_++] : -1;
}

std::string TextReader::Read(std::int32_t count) {
    const std::u16string_view read = Left().substr(0, static_cast<std::size_t>(std::max(count, 0)));
    position_ += read.size();
    return FromUtf16(read);
}

bool TextReader::TryReadTo(char16_t separator, std::string& text) {
    const std::size_t length = Left().find(separator);
    if (length == std::u16string_view::npos) {
        position_ = units_.size();
        return false;
    }
    text = FromUtf16(Left().substr(0, length));
    position_ += length + 1;
    return true;
}

Text TextReader::ReadLine() {
    if (Left().empty()) return nullptr;
    const std::u16string_view line = Left().substr(0, Left().find_first_of(u"\r\n"));
    position_ += line.size();
    // A carriage return and a line feed are one line break.
    if (Left().starts_with(u"\r\n")) ++position_;
    if (!Left().empty()) ++position_;
    return FromUtf16(line);
}

std::string TextReader::ToString() const {
    return FromUtf16(units_);
}

}  // namespace Varnis::IO
