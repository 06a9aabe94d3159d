/*
 * Turns bytes into padded Base64 text and back, in groups of 24 bits: three bytes against four
 * characters of six bits. Both directions share one alphabet, from which the table for reading is
 * built during compilation. Reading takes one pass and judges length and padding at the end.
 */
#include "framework/core/util/Base64.h"

#include <algorithm>
#include <array>

#include "framework/core/base/Exceptions.h"

namespace Varnis::Base64 {

namespace {

constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr char kPadding = '=';

// Marks characters outside the alphabet; real numbers stay within 0 to 63.
constexpr std::uint8_t kUnknown = 255;
constexpr std::array<std::uint8_t, 256> kNumbers = [] {
    std::array<std::uint8_t, 256> numbers{};
    numbers.fill(kUnknown);
    for (std::size_t i = 0; i < kAlphabet.size(); ++i)
        numbers[static_cast<unsigned char>(kAlphabet[i])] = static_cast<std::uint8_t>(i);
    return numbers;
}();

}  // namespace

std::string Encode(std::span<const std::uint8_t> bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        const std::size_t count = std::min<std::size_t>(3, bytes.size() - i);
        std::uint32_t group = 0;
        for (std::size_t k = 0; k < 3; ++k) group = group << 8 | (k < count ? bytes[i + k] : 0);
        // A group of count bytes fills count + 1 characters: the byte 0x4D alone gives 19, 16 and
        // two paddings, "TQ==".
        for (std::size_t k = 0; k < 4; ++k)
            text += k <= count ? kAlphabet[group >> (18 - 6 * k) & 63] : kPadding;
    }
    return text;
}

std::vector<std::uint8_t> Decode(std::string_view text) {
    std::vector<std::uint8_t> bytes;
    bytes.reserve(text.size() / 4 * 3);
    std::uint32_t group = 0;
    std::size_t digits = 0;
    std::size_t padding = 0;
    for (const char character : text) {
        if (character == ' ' || character == '\t' || character == '\r' || character == '\n') continue;
        if (character == kPadding) {
            ++padding;
            continue;
        }
        const std::uint8_t number = kNumbers[static_cast<unsigned char>(character)];
        // Refusing digits after padding keeps padding at the end.
        if (number == kUnknown || padding > 0) throw FormatException("The text is not a valid Base64 text.");
        group = group << 6 | number;
        if (++digits % 4 == 0) {
            for (const int shift : {16, 8, 0}) bytes.push_back(static_cast<std::uint8_t>(group >> shift));
        }
    }
    const std::size_t rest = digits % 4;
    // One leftover digit holds six bits, too few for a byte, so three paddings are refused.
    const bool complete = rest == 0 ? padding == 0 : rest + padding == 4 && padding < 3;
    if (!complete) throw FormatException("The Base64 text has a wrong length or padding.");
    // Two digits carry 12 bits and give one byte; three carry 18 and give two.
    if (rest >= 2) bytes.push_back(static_cast<std::uint8_t>(group >> (rest == 2 ? 4 : 10)));
    if (rest == 3) bytes.push_back(static_cast<std::uint8_t>(group >> 2));
    return bytes;
}

}  // namespace Varnis::Base64
