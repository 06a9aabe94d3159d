/*
 * Turns text into numbers in the same way whatever the machine's language. ReadDigits strips white
 * space, signs and separators and leaves bare digits with a decimal exponent, and the readers for
 * floating-point, Decimal, BigInteger and integer results each convert that form. The value is the
 * digits written after "0." times ten to the exponent. ReadHexadecimal stands apart: it ignores
 * styles and hands its digits straight to std::from_chars.
 */
#include "framework/core/util/NumberText.h"

#include <algorithm>
#include <charconv>

namespace Varnis {

namespace {

constexpr bool IsWhiteSpace(char c) {
    // The range from '\t' to '\r' also covers line feed, vertical tab and form feed.
    return c == ' ' || (c >= '\t' && c <= '\r');
}

constexpr bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

std::string_view Trim(std::string_view text) {
    while (!text.empty() && IsWhiteSpace(text.front())) text.remove_prefix(1);
    while (!text.empty() && IsWhiteSpace(text.back())) text.remove_suffix(1);
    return text;
}

constexpr bool Allows(NumberStyle style, NumberStyle part) {
    return (static_cast<unsigned>(style) & static_cast<unsigned>(part)) != 0;
}

// Takes the character from the front of the text when it is there.
bool Take(std::string_view& text, char c) {
    if (!text.starts_with(c)) return false;
    text.remove_prefix(1);
    return true;
}

// Takes "E+05" from the front of the text when it is there.
std::int32_t TakeExponent(std::string_view& text) {
    // Works on a copy, so an incomplete exponent takes nothing: for "5e+" the "e+" stays in the
    // text, and ReadDigits then refuses it as a leftover.
    std::string_view rest = text;
    if (!Take(rest, 'e') && !Take(rest, 'E')) return 0;
    const bool isNegative = Take(rest, '-');
    if (!isNegative) Take(rest, '+');
    if (rest.empty() || !IsDigit(rest.front())) return 0;
    std::int32_t exponent = 0;
    for (; !rest.empty() && IsDigit(rest.front()); rest.remove_prefix(1)) {
        // No number type reaches so far, and more digits must not wrap round.
        exponent = std::min(exponent * 10 + (rest.front() - '0'), 100'000);
    }
    text = rest;
    return isNegative ? -exponent : exponent;
}

template <class T>
ParseResult ReadFloat(std::string_view text, NumberStyle style, T& result) {
    result = 0;
    const std::string_view word = Trim(text);
    constexpr T infinity = std::numeric_limits<T>::infinity();
    if (word == "NaN") result = std::numeric_limits<T>::quiet_NaN();
    if (word == "Infinity") result = infinity;
    if (word == "-Infinity") result = -infinity;
    // NaN compares unequal to 0, so this one test catches all three words. They are case-sensitive
    // and accepted in every style.
    if (result != 0) return ParseResult::Ok;

    NumberDigits digits;
    if (!ReadDigits(text, style, digits)) return ParseResult::Malformed;
    if (!digits.Digits.empty()) {
        // "12.5" arrives as digits "125" with exponent 2 and is read as "0.125e2".
        const std::string plain = "0." + digits.Digits + "e" + std::to_string(digits.Exponent);
        const auto read = std::from_chars(plain.data(), plain.data() + plain.size(), result);
        // from_chars reports numbers too large and too small with the same error and leaves the
        // result at 0. The sign of the exponent tells them apart: "1e400" is out of range for a
        // double, while "1e-400" counts as 0.
        if (read.ec == std::errc::result_out_of_range && digits.Exponent > 0) return ParseResult::OutOfRange;
    }
    // Comes last so that "-0" gives a negative zero.
    if (digits.IsNegative) result = -result;
    return ParseResult::Ok;
}

}  // namespace

bool ReadDigits(std::string_view text, NumberStyle style, NumberDigits& result) {
    result = {};
    text = Trim(text);
    // An opening parenthesis counts as the sign, so neither "(-5)" nor "(5)-" is a number.
    const bool hasParentheses = Allows(style, NumberStyle::Parentheses) && Take(text, '(');
    bool hasSign = hasParentheses;
    result.IsNegative = hasParentheses;
    if (!hasSign && Allows(style, NumberStyle::LeadingSign)) {
        result.IsNegative = Take(text, '-');
        hasSign = result.IsNegative || Take(text, '+');
    }

    bool hasDigits = false;
    bool hasPoint = false;
    for (; !text.empty(); text.remove_prefix(1)) {
        const char c = text.front();
        if (IsDigit(c)) {
            hasDigits = true;
            result.Digits += c;
            // Only digits before the point raise the exponent: "1,234.5" gives digits "12345" and
            // exponent 4.
            if (!hasPoint) ++result.Exponent;
        } else if (c == '.' && !hasPoint && Allows(style, NumberStyle::Point)) {
            hasPoint = true;
        } else if (c != ',' || hasPoint || !Allows(style, NumberStyle::Groups)) {
            break;
        }
    }
    if (!hasDigits) return false;
    // Must run before the trim below, as the exponent has to follow the digits directly: "5 e3" is
    // refused.
    if (Allows(style, NumberStyle::Exponent)) result.Exponent += TakeExponent(text);
    result.DropLeadingZeros();

    text = Trim(text);
    if (hasParentheses) return text == ")";
    // A sign in front rules out one behind, so "-5-" keeps its last character and fails.
    if (!hasSign && Allows(style, NumberStyle::TrailingSign)) {
        result.IsNegative = Take(text, '-');
        if (!result.IsNegative) Take(text, '+');
    }
    return text.empty();
}

ParseResult ReadNumber(std::string_view text, NumberStyle style, double& result) {
    return ReadFloat(text, style, result);
}

ParseResult ReadNumber(std::string_view text, NumberStyle style, float& result) {
    return ReadFloat(text, style, result);
}

ParseResult ReadNumber(std::string_view text, NumberStyle style, Decimal& result) {
    result = {};
    NumberDigits digits;
    if (!ReadDigits(text, style, digits)) return ParseResult::Malformed;
    return Decimal::FromDigits(digits, result) ? ParseResult::Ok : ParseResult::OutOfRange;
}

ParseResult ReadNumber(std::string_view text, NumberStyle style, BigInteger& result) {
    result = {};
    NumberDigits digits;
    if (!ReadDigits(text, style, digits)) return ParseResult::Malformed;
    // Without this the zeros of "5.00" would count as decimals and the text would be refused.
    digits.DropTrailingZeros();
    if (digits.Decimals() > 0) return ParseResult::Malformed;
    result = BigInteger::FromDigits(digits);
    return ParseResult::Ok;
}

ParseResult ReadInteger(std::string_view text, NumberStyle style, bool& isNegative,
                        std::uint64_t& magnitude) {
    magnitude = 0;
    NumberDigits digits;
    if (!ReadDigits(text, style, digits)) return ParseResult::Malformed;
    digits.DropTrailingZeros();
    isNegative = digits.IsNegative;
    // Zero has no digits left, and from_chars would report an error for an empty text.
    if (digits.Digits.empty()) return ParseResult::Ok;
    if (digits.Decimals() > 0) return ParseResult::Malformed;
    // The highest 64-bit number has 20 digits. This also keeps a huge exponent from growing the
    // string below.
    if (digits.Exponent > 20) return ParseResult::OutOfRange;
    // Puts back the zeros that were dropped or that the exponent stands for: "12e3" has digits
    // "12" and exponent 5 and becomes "12000".
    digits.Digits.resize(static_cast<std::size_t>(digits.Exponent), '0');
    const char* end = digits.Digits.data() + digits.Digits.size();
    return std::from_chars(digits.Digits.data(), end, magnitude).ec == std::errc() ? ParseResult::Ok
                                                                                   : ParseResult::OutOfRange;
}

bool ReadHexadecimal(std::string_view text, std::size_t size, std::uint64_t& bits) {
    bits = 0;
    if (!text.starts_with("0x") && !text.starts_with("0X")) return false;
    text = Trim(text.substr(2));
    const char* end = text.data() + text.size();
    const auto read = std::from_chars(text.data(), end, bits, 16);
    // Size 8 is tested first because shifting a 64-bit number by 64 is undefined. For one byte
    // "0xFF" passes, while "0x1FF" leaves 1 after the shift and fails.
    return read.ec == std::errc() && read.ptr == end && (size == 8 || bits >> (size * 8) == 0);
}

}  // namespace Varnis
