#include "framework/reflect/json/JsonReader.h"

#include <algorithm>
#include <exception>
#include <string>

#include "framework/core/util/NumberText.h"
#include "framework/core/util/Utf16.h"

namespace Varnis {

std::string_view JsonReader::ReadToAny(std::string_view set, char& found) {
    const std::size_t begin = pos_;
    found = MoveToAny(set);
    return input_.substr(begin, pos_ - 1 - begin);
}

bool JsonReader::TryReadFieldKey(std::string_view& key) {
    if (MoveToAny(REGION_END) != '"') return false;
    key = ReadPayload();
    MoveToChar(':');
    return true;
}

std::string_view JsonReader::ReadFieldValue() {
    MoveToChar('"');
    return ReadToChar('"');
}

// A length beyond the end of the input leaves no closing quote, so the next search fails.
std::string_view JsonReader::Read(std::size_t count) {
    const std::string_view text = Rest().substr(0, ByteOfUnit(Rest(), count));
    pos_ += text.size();
    return text;
}

Text JsonReader::ReadText() {
    char found = 0;
    const std::string_view length = ReadToAny(TEXT_CHARS, found);
    if (found == '"') return nullptr;
    const std::string_view text = Read(ParseNumber<std::uint32_t>(length));
    MoveToChar('"');
    return text;
}

std::string_view JsonReader::ReadPayload() {
    const std::size_t begin = pos_;
    const std::size_t digits = std::min(Rest().find_first_not_of("0123456789"), Rest().size());
    if (digits > 0 && Rest().substr(digits).starts_with('+')) {
        const auto length = ParseNumber<std::uint32_t>(Rest().substr(0, digits));
        pos_ += digits + 1;
        Read(length);
    }
    MoveToChar('"');
    return input_.substr(begin, pos_ - 1 - begin);
}

FormatException JsonReader::DumpError() const {
    constexpr std::size_t shown = 128;
    const std::string_view left = input_.substr(0, pos_);
    const std::size_t position = LengthUtf16(left);
    std::string message = "Decode error at : position=" + ToText(position) + "...\n";
    message += left.substr(ByteOfUnit(left, position - std::min(position, shown)));
    message += "囧";
    message += Rest().substr(0, ByteOfUnit(Rest(), shown));
    return FormatException(message + "...");
}

void JsonReader::ThrowEnd() const {
    throw EOFException("EOF", std::make_exception_ptr(DumpError()));
}

}  // namespace Varnis
