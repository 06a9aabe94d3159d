/*
 * Builds text from a format with places in braces, and formats single values by a form. Format
 * copies the literal text, ReadPlace splits what stands between two braces, and AppendPlace
 * formats the argument, pads it and watches the length. FormatValue chooses by the type held.
 * Numbers that need more than their general text reach FormatDigits, which serves forms of a
 * letter and up to three digits itself and gives the rest to ApplyPattern.
 */
#include "framework/core/util/Format.h"

#include <algorithm>
#include <cmath>

#include "framework/core/types/NumberKinds.h"
#include "framework/core/util/Utf16.h"

namespace Varnis {

namespace {

constexpr bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

constexpr bool IsLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

// Calls visit(sign, isLiteral) for every sign of a number pattern, but not for the quotes and backslashes
// that make others literal.
template <class Visit>
void ForEachSign(std::string_view pattern, Visit visit) {
    // The quote that is open, or 0. Only the same sign closes it; a backslash inside quotes is
    // plain text.
    char quote = 0;
    for (std::size_t index = 0; index < pattern.size(); ++index) {
        const char sign = pattern[index];
        if (quote != 0 ? sign == quote : sign == '\'' || sign == '"') {
            quote = quote != 0 ? 0 : sign;
        } else if (sign == '\\' && quote == 0 && index + 1 < pattern.size()) {
            visit(pattern[++index], true);
        } else {
            visit(sign, quote != 0);
        }
    }
}

// Goes over the pattern twice: first to count its places, because rounding and the number of
// leading digits must be known before the first digit is written, then to write. 1234567 with
// "#,##0" gives "1,234,567".
std::string ApplyPattern(NumberDigits digits, std::string_view pattern) {
    // Places of the pattern before and after the point, and how many of them always show a digit.
    std::int32_t places = 0, leastPlaces = 0, decimals = 0, leastDecimals = 0;
    bool hasPoint = false, hasGroups = false, isComma = false;
    ForEachSign(pattern, [&](char sign, bool isLiteral) {
        const bool isPlace = !isLiteral && (sign == '0' || sign == '#');
        if (!isLiteral && sign == '.') hasPoint = true;
        if (isPlace && hasPoint) {
            ++decimals;
            if (sign == '0') leastDecimals = decimals;
        } else if (isPlace) {
            ++places;
            // After the first 0, the later places before the point always show a digit too: "#0##"
            // counts 3.
            if (sign == '0' || leastPlaces > 0) ++leastPlaces;
            // A comma groups only directly before a place that has another place before it.
            hasGroups = hasGroups || (isComma && places > 1);
        }
        isComma = !isLiteral && sign == ',';
    });

    // RoundTo counts from the first digit, so the digits before the point are added: 12.345 with
    // two decimals keeps 4. Measuring comes after, since a carry can add a place, as when 9.99
    // becomes 10.0.
    digits.RoundTo(digits.Exponent + decimals, NumberDigits::Halves::AwayFromZero);
    digits.DropTrailingZeros();
    const std::int32_t shownPlaces = std::max(digits.Digits.empty() ? 0 : digits.Exponent, leastPlaces);
    const std::int32_t shownDecimals = std::max(digits.Decimals(), leastDecimals);

    std::string text;
    // No digits left means zero, so -0.001 in "0.00" loses its minus. The sign precedes literal
    // text: -5 in "$0" is "-$5".
    if (digits.IsNegative && !digits.Digits.empty()) text += '-';
    // Places count from the point: -1 holds the units, 0 the tenths. The first place of the pattern also
    // takes the digits that have no place of their own.
    std::int32_t next = -shownPlaces;
    // Writes the digits still due up to a place. For 1234567 in "#,##0", next starts at -7 and the
    // first place, -4, writes "1,234,"; for 5 it starts at -1, and the first three places write
    // nothing.
    const auto showThrough = [&](std::int32_t place) {
        for (; next <= place && next < shownDecimals; ++next) {
            text += digits.DigitAt(next);
            if (hasGroups && next < -1 && (next + 1) % 3 == 0) text += ',';
        }
    };
    std::int32_t place = -places;
    bool isPast = false;
    ForEachSign(pattern, [&](char sign, bool isLiteral) {
        if (!isLiteral && (sign == '0' || sign == '#')) {
            showThrough(place++);
        } else if (!isLiteral && sign == '.') {
            // Brings out whole digits even if the pattern has no place before the point: 12.5 in
            // ".0" is "12.5".
            showThrough(-1);
            // Without decimals to show there is no point: 3 in "0.##" is "3".
            if (!isPast && shownDecimals > 0) text += '.';
            isPast = true;
        } else if (isLiteral || sign != ',') {
            text += sign;
        }
    });
    return text;
}

std::string PadWithZeros(std::string text, std::int32_t size) {
    const std::size_t wanted = static_cast<std::size_t>(size);
    if (text.size() < wanted) text.insert(0, wanted - text.size(), '0');
    return text;
}

std::string ToHexadecimal(std::uint64_t bits, bool isUpper) {
    std::string text;
    // Runs at least once, so 0 gives "0". The lowest digit comes first, hence the reversal.
    do {
        text += (isUpper ? "0123456789ABCDEF" : "0123456789abcdef")[bits & 15];
        bits >>= 4;
    } while (bits != 0);
    std::reverse(text.begin(), text.end());
    return text;
}

bool IsGeneral(std::string_view form) {
    return form.empty() || form == "G" || form == "g";
}

std::string FormatFloat(auto value, std::string_view form) {
    // Infinity and NaN have no digits to arrange, so they keep their plain text whatever the form.
    if (IsGeneral(form) || !std::isfinite(value)) return ToText(value);
    return FormatDigits(NumberDigits::Of(value), std::nullopt, form);
}

std::string FormatMember(const Value& value, const Value::EnumNumber& member, std::string_view form) {
    if (IsGeneral(form)) return value.ToString();
    std::string text;
    // Only the type of zero matters: the member's number is cast to the enum's underlying type
    // before it is formatted.
    VisitNumberKind(member.Type->Underlying().Kind(), [&](auto zero) {
        text = FormatNumber(static_cast<decltype(zero)>(member.Number), form);
    });
    return text;
}

// Formats come from language files too; no text is padded beyond this.
constexpr std::int32_t kMostWidth = 1'000'000;

// What stands between the braces of a place.
struct Place {
    std::size_t argument = 0;
    std::int32_t width = 0;  // negative: spaces behind
    // A view into the format, valid only as long as that text.
    std::string_view form;
};

std::int32_t ReadPart(std::string_view text) {
    std::int32_t number = 0;
    // The limit holds for an index as well as for a width.
    const bool isNumber = TryParseNumber(text, number) && std::abs(number) <= kMostWidth;
    if (!isNumber) throw FormatException("A place in a format is no number.");
    return number;
}

Place ReadPlace(std::string_view text) {
    Place place;
    // The colon is sought first so that commas in the form stay with it: "0,-8:#,##0" gives
    // argument 0, width -8 and form "#,##0".
    const std::size_t colon = text.find(':');
    if (colon != std::string_view::npos) place.form = text.substr(colon + 1);
    text = text.substr(0, colon);
    const std::size_t comma = text.find(',');
    if (comma != std::string_view::npos) place.width = ReadPart(text.substr(comma + 1));
    // An index has no sign and no space before it.
    if (text.empty() || !IsDigit(text.front())) throw FormatException();
    place.argument = static_cast<std::size_t>(ReadPart(text.substr(0, comma)));
    return place;
}

FormatException TooLong() {
    return FormatException("A format makes too long a text.");
}

void AppendPlace(std::string& result, const Place& place, std::span<const Value> arguments,
                 std::size_t longest) {
    if (place.argument >= arguments.size()) {
        throw FormatException("A format asks for more arguments than there are.");
    }
    const std::string text = FormatValue(arguments[place.argument], place.form);
    const auto width = static_cast<std::size_t>(std::abs(place.width));
    // Widths count UTF-16 units, not the bytes that size() returns.
    const std::size_t length = width > 0 ? LengthUtf16(text) : 0;
    // Checked before the spaces are made, so that a large width is refused without building them.
    if (result.size() + std::max(width, text.size()) > longest) throw TooLong();
    const std::string spaces(width > length ? width - length : 0, ' ');
    // "ab" with width 5 gets three spaces before it, with -5 three behind.
    result += place.width < 0 ? text + spaces : spaces + text;
}

}  // namespace

std::string Format(std::string_view format, std::span<const Value> arguments, std::size_t longest) {
    std::string result;
    while (!format.empty()) {
        // With no brace left, size() replaces npos and the whole rest is literal.
        const std::size_t brace = std::min(format.find_first_of("{}"), format.size());
        result += format.substr(0, brace);
        format.remove_prefix(brace);
        if (format.empty()) break;
        // A doubled brace stands for one. This must come before the search for a place, or "{{"
        // would open one.
        if (format.size() > 1 && format[0] == format[1]) {
            result += format[0];
            format.remove_prefix(2);
            continue;
        }
        // The first closing brace ends the place, so a form cannot contain one, even in quotes.
        const std::size_t end = format.find('}');
        if (format[0] == '}' || end == std::string_view::npos) {
            throw FormatException("A brace in a format has no partner.");
        }
        AppendPlace(result, ReadPlace(format.substr(1, end - 1)), arguments, longest);
        format.remove_prefix(end + 1);
    }
    // AppendPlace has not measured the literal text behind the last place.
    if (result.size() > longest) throw TooLong();
    return result;
}

std::string FormatValue(const Value& value, std::string_view form) {
    if (form.empty()) return value.ToString();
    return std::visit(
        [&]<class T>(const T& held) {
            if constexpr (IntegerNumber<T> || std::floating_point<T> || std::same_as<T, Decimal> ||
                          std::same_as<T, BigInteger>) {
                return FormatNumber(held, form);
            } else if constexpr (std::same_as<T, DateTime>) {
                return held.ToString(form);
            } else if constexpr (std::same_as<T, Value::EnumNumber>) {
                return FormatMember(value, held, form);
            } else {
                // The remaining types ignore the form instead of refusing it.
                return value.ToString();
            }
        },
        value.Get());
}

std::string FormatNumber(double value, std::string_view form) {
    return FormatFloat(value, form);
}

std::string FormatNumber(float value, std::string_view form) {
    return FormatFloat(value, form);
}

std::string FormatNumber(const Decimal& value, std::string_view form) {
    return IsGeneral(form) ? value.ToString() : FormatDigits(value.ToDigits(), std::nullopt, form);
}

std::string FormatNumber(const BigInteger& value, std::string_view form) {
    return IsGeneral(form) ? value.ToString() : FormatDigits(value.ToDigits(), std::nullopt, form);
}

std::string FormatDigits(NumberDigits digits, std::optional<std::uint64_t> bits, std::string_view form) {
    const std::string_view size = form.substr(std::min<std::size_t>(form.size(), 1));
    // "F2" is a form; "0.00" and "F1000" are patterns. Three digits at most keep the count within
    // 999.
    const bool isPattern = form.empty() || !IsLetter(form.front()) || size.size() > 3 ||
                           !std::all_of(size.begin(), size.end(), IsDigit);
    if (isPattern) return ApplyPattern(std::move(digits), form);

    const std::int32_t count = size.empty() ? 0 : ParseNumber<std::int32_t>(size);
    switch (form.front()) {
        case 'X':
        case 'x':
            // Floats, Decimal and BigInteger come without bits; the break then leads to the
            // exception at the end.
            if (!bits) break;
            return PadWithZeros(ToHexadecimal(*bits, form.front() == 'X'), count);
        case 'D':
        case 'd':
            if (!bits) break;
            // The sign is added after padding, so -5 with "D3" is "-005". Zero has no digits and
            // needs its "0" here.
            return (digits.IsNegative ? "-" : "") +
                   PadWithZeros(digits.Digits.empty() ? "0" : std::move(digits.Digits), count);
        case 'F':
        case 'f': {
            // "F" alone means two decimals but "F0" none, and count is 0 for both.
            const std::int32_t decimals = size.empty() ? 2 : count;
            digits.RoundTo(digits.Exponent + decimals, NumberDigits::Halves::AwayFromZero);
            digits.DropTrailingZeros();
            digits.IsNegative = digits.IsNegative && !digits.Digits.empty();
            return digits.ToFixedText(decimals);
        }
        case 'G':
        case 'g':
            // Without a count nothing is rounded, and the limit grows beyond 15 with the digits.
            // Otherwise count means significant digits: 1234 with "G3" is rounded to 1230.
            if (count == 0)
                return digits.ToGeneralText(std::max(15, static_cast<std::int32_t>(digits.Digits.size())));
            digits.RoundTo(count, NumberDigits::Halves::AwayFromZero);
            return digits.ToGeneralText(count);
        default:
            break;
    }
    throw FormatException("A number has no form \"" + std::string(form) + "\".");
}

}  // namespace Varnis
