#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

#include "framework/core/types/Value.h"
#include "framework/core/util/NumberText.h"

namespace Varnis {

// Fills the places of a text with values: "{0}" is the first argument, "{0,8}" gives it at least 8 UTF-16
// units, spaces in front, "{0,-8}" spaces behind, "{0:X8}" writes it in the form X8. "{{" and "}}" stand for
// braces. Null gives nothing. A broken format, also one that asks for an argument that is not there, raises
// FormatException. So does a result of more than `longest` bytes, for formats that come from outside.
//
// Numbers know the forms of FormatNumber, date-times the patterns of DateTime::ToString, members of
// enumerations G (their name), D and X (their number). Other values have one text, whatever the form.
std::string Format(std::string_view format, std::span<const Value> arguments,
                   std::size_t longest = std::string::npos);

template <class... Arguments>
requires(!std::is_convertible_v<const Arguments&, std::span<const Value>> && ...) std::string
    Format(std::string_view format, const Arguments&... arguments) {
    const std::array<Value, sizeof...(Arguments)> values{Value(arguments)...};
    return Format(format, std::span<const Value>(values));
}

std::string FormatValue(const Value& value, std::string_view form);

// Forms of numbers:
//   (empty)  as ToText
//   D5       an integer in at least 5 digits
//   X8, x8   an integer's bits in at least 8 hexadecimal digits
//   F1       1 decimal (F: 2); a half is rounded away from zero
//   G3       3 digits at most, with an exponent where they do not reach
//   #,##0.0# a pattern: 0 always shows a digit, # only one that the number has, "," groups them by thousands.
//            What is quoted ('…') or follows a backslash, and any other sign, stands for itself.
std::string FormatNumber(double value, std::string_view form);
std::string FormatNumber(float value, std::string_view form);
std::string FormatNumber(const Decimal& value, std::string_view form);
std::string FormatNumber(const BigInteger& value, std::string_view form);

// `bits` are those of an integer; other numbers have none.
std::string FormatDigits(NumberDigits digits, std::optional<std::uint64_t> bits, std::string_view form);

std::string FormatNumber(IntegerNumber auto value, std::string_view form) {
    if (form.empty()) return ToText(value);
    return FormatDigits(NumberDigits::Of(value), static_cast<std::make_unsigned_t<decltype(value)>>(value),
                        form);
}

}  // namespace Varnis
