#include "framework/reflect/json/JsonReader.h"

#include <algorithm>
#include <exception>

#include "framework/core/util/NumberText.h"
#include "framework/core/util/Utf16.h"

namespace Varnis {

namespace {

constexpr std::size_t UnitsShown = 128;

}  // namespace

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

std::string_view JsonReader::DumpLeft() const {
    const std::string_view left = input_.substr(0, pos_);
    const std::size_t length = LengthUtf16(left);
    return left.substr(ByteOfUnit(left, length - std::min(length, UnitsShown)));
}

std::string_view JsonReader::DumpRight() const {
    return Rest().substr(0, ByteOfUnit(Rest(), UnitsShown));
}

std::string JsonReader::DumpText() const {
    return std::string(DumpLeft()).append("囧").append(DumpRight());
}

FormatException JsonReader::DumpError() const {
    return FormatException("Decode error at : position=" + ToText(LengthUtf16(input_.substr(0, pos_))) +
                           "...\n" + DumpText() + "...");
}

void JsonReader::ThrowEnd() const {
    throw EOFException("EOF", std::make_exception_ptr(DumpError()));
}

}  // namespace Varnis
