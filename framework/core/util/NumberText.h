#pragma once

#include <concepts>
#include <cstdint>
#include <limits>
#include <string>
#include <string_view>

#include "base/geometry/numbers/FloatText.h"
#include "base/geometry/numbers/NumberDigits.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/types/BigInteger.h"
#include "framework/core/types/Decimal.h"

namespace Varnis {

// The texts of numbers, the same on every machine and in every language: digits 0 to 9, "-", ".".

template <class T>
concept IntegerNumber =
    std::integral<T> && !std::same_as<T, bool> && !std::same_as<T, char> && !std::same_as<T, wchar_t> &&
    !std::same_as<T, char8_t> && !std::same_as<T, char16_t> && !std::same_as<T, char32_t>;

inline std::string ToText(IntegerNumber auto value) {
    return std::to_string(value);
}
inline std::string ToText(const Decimal& value) {
    return value.ToString();
}
inline std::string ToText(const BigInteger& value) {
    return value.ToString();
}
inline std::string ToText(std::same_as<bool> auto value) {
    return value ? "True" : "False";
}

// What a text may hold besides digits. White space around the number is always allowed.
enum class NumberStyle : std::uint8_t {
    LeadingSign = 1,
    TrailingSign = 2,
    Parentheses = 4,  // "(5)" is -5
    Groups = 8,       // "," anywhere before the point
    Point = 16,
    Exponent = 32,

    Integer = LeadingSign,
    Float = LeadingSign | Groups | Point | Exponent,
    Number = LeadingSign | TrailingSign | Groups | Point,
    Any = LeadingSign | TrailingSign | Parentheses | Groups | Point | Exponent,
};

enum class ParseResult : std::uint8_t { Ok, Malformed, OutOfRange };

// False when the text is no number of that style.
bool ReadDigits(std::string_view text, NumberStyle style, NumberDigits& result);

// `result` is 0 unless the function returns Ok. Integers accept decimals that are all 0 where the style
// allows a point.
ParseResult ReadNumber(std::string_view text, NumberStyle style, double& result);
ParseResult ReadNumber(std::string_view text, NumberStyle style, float& result);
ParseResult ReadNumber(std::string_view text, NumberStyle style, Decimal& result);
ParseResult ReadNumber(std::string_view text, NumberStyle style, BigInteger& result);
ParseResult ReadInteger(std::string_view text, NumberStyle style, bool& isNegative, std::uint64_t& magnitude);

template <IntegerNumber T>
ParseResult ReadNumber(std::string_view text, NumberStyle style, T& result) {
    result = 0;
    bool isNegative = false;
    std::uint64_t magnitude = 0;
    const ParseResult read = ReadInteger(text, style, isNegative, magnitude);
    if (read != ParseResult::Ok) return read;
    // The lowest number of a signed type is one further from 0 than its highest.
    const auto highest = static_cast<std::uint64_t>(std::numeric_limits<T>::max());
    const std::uint64_t limit = !isNegative ? highest : std::signed_integral<T> ? highest + 1 : 0;
    if (magnitude > limit) return ParseResult::OutOfRange;
    result = static_cast<T>(isNegative ? 0 - magnitude : magnitude);
    return ParseResult::Ok;
}

// What a number of type T is usually written with.
template <class T>
inline constexpr NumberStyle UsualStyle = std::floating_point<T>     ? NumberStyle::Float
                                          : std::same_as<T, Decimal> ? NumberStyle::Number
                                                                     : NumberStyle::Integer;

template <class T>
bool TryParseNumber(std::string_view text, T& result, NumberStyle style = UsualStyle<T>) {
    return ReadNumber(text, style, result) == ParseResult::Ok;
}

// Raises FormatException for a text that is no number, OverflowException for a number that T cannot hold.
template <class T>
T ParseNumber(std::string_view text, NumberStyle style = UsualStyle<T>) {
    T result{};
    const ParseResult read = ReadNumber(text, style, result);
    if (read == ParseResult::Malformed) throw FormatException();
    if (read == ParseResult::OutOfRange) throw OverflowException();
    return result;
}

// The digits after "0x" as the bits of an integer of `size` bytes. False when there is no such prefix, when
// something else follows, or when the digits are too many.
bool ReadHexadecimal(std::string_view text, std::size_t size, std::uint64_t& bits);

// Numbers as people write them into tables and settings: integers also as "0xFF", which are the bits (-1 for
// a signed byte). Other numbers may have this prefix, too, but it is ignored; they may be written in any
// style. `result` is 0 when the function returns false.
template <IntegerNumber T>
bool ReadTableNumber(std::string_view text, T& result) {
    std::uint64_t bits = 0;
    if (!ReadHexadecimal(text, sizeof(T), bits)) return TryParseNumber(text, result, NumberStyle::Number);
    result = static_cast<T>(bits);
    return true;
}
template <class T>
bool ReadTableNumber(std::string_view text, T& result) {
    if (text.starts_with("0x") || text.starts_with("0X")) text.remove_prefix(2);
    return TryParseNumber(text, result, NumberStyle::Any);
}

}  // namespace Varnis
