/*
 * Breaks integers and floating-point numbers into decimal digits and an exponent, rounds them and
 * writes them as text. Digits and Exponent change together: 12.5 is held as "125" with Exponent 2.
 * The text functions read through DigitAt, which supplies the zeros on both sides of the stored
 * digits.
 */
#include "base/geometry/numbers/NumberDigits.h"

#include <algorithm>
#include <charconv>
#include <string_view>

namespace Varnis {

namespace {

template <class T>
NumberDigits OfFloat(T value) {
    // The shortest scientific form of a double has at most 24 characters, so to_chars cannot run
    // out of room.
    char buffer[64];
    const char* end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::scientific).ptr;
    std::string_view text(buffer, static_cast<std::size_t>(end - buffer));

    NumberDigits result;
    result.IsNegative = text.front() == '-';
    if (result.IsNegative) text.remove_prefix(1);
    const std::size_t split = text.find('e');
    result.Digits = text.front();
    // "1.25e+16" has its 'e' at index 4, so two digits follow the point. In "1e+16" it is at index
    // 1 and there is no point to skip.
    if (split > 1) result.Digits += text.substr(2, split - 2);
    // from_chars accepts a minus sign but no plus sign.
    const char* exponent = text.data() + split + (text[split + 1] == '+' ? 2 : 1);
    std::from_chars(exponent, end, result.Exponent);
    // Scientific text has one digit before the point and 0.Digits has none: 1.25e+16 is 0.125
    // times ten to the power of 17.
    ++result.Exponent;
    if (result.Digits == "0") return {.Digits = {}, .Exponent = 0, .IsNegative = result.IsNegative};
    return result;
}

}  // namespace

NumberDigits NumberDigits::OfInteger(bool negative, std::uint64_t magnitude) {
    if (magnitude == 0) return {};
    NumberDigits result{.Digits = std::to_string(magnitude), .Exponent = 0, .IsNegative = negative};
    result.Exponent = static_cast<std::int32_t>(result.Digits.size());
    return result;
}

NumberDigits NumberDigits::Of(double value) {
    return OfFloat(value);
}

NumberDigits NumberDigits::Of(float value) {
    return OfFloat(value);
}

std::int32_t NumberDigits::Decimals() const noexcept {
    return std::max(0, static_cast<std::int32_t>(Digits.size()) - Exponent);
}

char NumberDigits::DigitAt(std::int32_t place) const noexcept {
    // For 12.5, place -1 gives index 1, the '2', and place 0 gives index 2, the '5'.
    const std::int32_t index = place + Exponent;
    const bool isWritten = index >= 0 && index < static_cast<std::int32_t>(Digits.size());
    return isWritten ? Digits[static_cast<std::size_t>(index)] : '0';
}

void NumberDigits::RoundTo(std::int32_t count, Halves halves) {
    if (count >= static_cast<std::int32_t>(Digits.size())) return;
    // The cut lies left of the first digit's place, so the number is below half a unit and becomes
    // 0. Raising Exponent keeps the count of decimals: 0.00125 with count -1 goes from Exponent -2
    // to -1, and Decimals gives 1.
    if (count < 0) {
        Exponent -= count;
        Digits.clear();
        return;
    }
    const auto kept = static_cast<std::size_t>(count);
    bool up = Digits[kept] >= '5';
    const bool isHalf = Digits[kept] == '5' && Digits.find_first_not_of('0', kept + 1) == std::string::npos;
    // 2.5 goes to 2 and 3.5 to 4. With no digit kept, the one before counts as an even 0.
    if (isHalf && halves == Halves::ToEven) up = kept > 0 && (Digits[kept - 1] - '0') % 2 != 0;
    Digits.resize(kept);
    if (!up) return;
    // The carry runs left through nines: 9.96 cut to two digits leaves "99", which becomes "00"
    // and then "100" with Exponent 2, that is 10.0.
    std::size_t place = kept;
    while (place > 0 && Digits[place - 1] == '9') Digits[--place] = '0';
    if (place > 0) {
        ++Digits[place - 1];
    } else {
        Digits.insert(Digits.begin(), '1');
        ++Exponent;
    }
}

void NumberDigits::DropLeadingZeros() {
    const std::size_t zeros = std::min(Digits.find_first_not_of('0'), Digits.size());
    Digits.erase(0, zeros);
    Exponent -= static_cast<std::int32_t>(zeros);
    // A zero keeps its decimals as a negative Exponent: "000" with Exponent 1 ends at -2.
    if (Digits.empty()) Exponent = std::min(Exponent, 0);
}

void NumberDigits::DropTrailingZeros() {
    // When only zeros are left, npos + 1 wraps to 0 and empties the text.
    Digits.resize(Digits.find_last_not_of('0') + 1);
    if (Digits.empty()) Exponent = 0;
}

std::string NumberDigits::ToFixedText(std::int32_t decimals) const {
    std::string text(IsNegative ? "-" : "");
    // Starts at the units place or higher, so 0.05 gets its leading "0". Digits beyond `decimals`
    // are cut off, not rounded; call RoundTo first where that matters.
    for (std::int32_t place = -std::max(Exponent, 1); place < decimals; ++place) {
        if (place == 0) text += '.';
        text += DigitAt(place);
    }
    return text;
}

std::string NumberDigits::ToGeneralText(std::int32_t maxDigits) const {
    NumberDigits shown = *this;
    shown.DropTrailingZeros();
    if (shown.Digits.empty()) return IsNegative ? "-0" : "0";
    // 0.000125 has Exponent -3 and is written plainly; 0.0000125 has -4 and becomes "1.25E-05".
    if (Exponent >= -3 && Exponent <= maxDigits) return shown.ToFixedText(shown.Decimals());

    const std::int32_t power = Exponent - 1;
    shown.Exponent = 1;
    const std::string digits = std::to_string(std::abs(power));
    return shown.ToFixedText(shown.Decimals()) + (power < 0 ? "E-" : "E+") + (digits.size() < 2 ? "0" : "") +
           digits;
}

}  // namespace Varnis
