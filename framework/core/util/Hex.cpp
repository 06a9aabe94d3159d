#include "framework/core/util/Hex.h"

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/TextUtils.h"

namespace Varnis::CUtils {

namespace {

std::string Write(std::span<const std::uint8_t> bytes, std::string_view digits, bool prefix) {
    std::string text(prefix ? "0x" : "");
    text.reserve(text.size() + bytes.size() * 2);
    for (const std::uint8_t byte : bytes) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

int DigitValue(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    const char lower = static_cast<char>(c | 0x20);
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}

std::uint8_t ReadPair(std::string_view pair) {
    int byte = 0;
    const std::string_view digits = Trim(pair);
    for (const char digit : digits) {
        const int value = DigitValue(digit);
        if (value < 0) throw FormatException("The text holds no hexadecimal digits.");
        byte = byte * 16 + value;
    }
    if (digits.empty()) throw FormatException("The text holds no hexadecimal digits.");
    return static_cast<std::uint8_t>(byte);
}

}  // namespace

std::string BinToHex(std::span<const std::uint8_t> bytes, bool prefix) {
    return Write(bytes, "0123456789abcdef", prefix);
}

std::string BinToHex(std::span<const std::uint8_t> bytes, std::int32_t offset, std::int32_t length,
                     bool prefix) {
    const auto size = static_cast<std::int64_t>(bytes.size());
    if (offset < 0 || length < 0 || std::int64_t{offset} + length > size) throw IndexOutOfRangeException();
    return Write(bytes.subspan(static_cast<std::size_t>(offset), static_cast<std::size_t>(length)),
                 "0123456789ABCDEF", prefix);
}

std::vector<std::uint8_t> HexToBin(std::string_view hex) {
    if (StringStartWithIgnoreCase(hex, "0x")) hex.remove_prefix(2);
    std::vector<std::uint8_t> bytes;
    bytes.reserve((hex.size() + 1) / 2);
    if (hex.size() % 2 != 0) {
        bytes.push_back(ReadPair(hex.substr(0, 1)));
        hex.remove_prefix(1);
    }
    for (; !hex.empty(); hex.remove_prefix(2)) bytes.push_back(ReadPair(hex.substr(0, 2)));
    return bytes;
}

}  // namespace Varnis::CUtils
