/*
 * Writes numbers counted in 65536ths as decimal text and reads them back. Both directions work on
 * the unsigned magnitude and handle the sign apart. ToText lengthens the decimals until
 * NearestPart, the rounding that ReadFixed uses as well, returns the part it started from, so
 * written text reads back as the same number.
 */
#include "simulation/model/records/FixedText.h"

#include <algorithm>
#include <charconv>
#include <cstdint>

namespace Simulation {

using Lockstep::Fixed;

namespace {

constexpr std::uint64_t One = std::uint64_t{1} << 16;
constexpr std::uint64_t Highest = INT64_MAX;  // the lowest number is one further from 0
// With 18 decimals, twice the digits still fits in 64 bits, which NearestPart needs; 19 could
// overflow.
constexpr std::size_t MostDecimals = 18;

constexpr bool IsDigit(char c) noexcept {
    return c >= '0' && c <= '9';
}

// The nearest number of 65536ths to digits / unit; what lies in the middle goes up.
constexpr std::uint64_t NearestPart(std::uint64_t digits, std::uint64_t unit) noexcept {
    // Binary long division, one bit a round: 5 / 10 gives 32768. The last rounding can reach
    // 65536, which carries into the whole number.
    std::uint64_t part = 0;
    for (int bit = 0; bit < 16; ++bit) {
        digits *= 2;
        part = part * 2 + (digits >= unit);
        if (digits >= unit) digits -= unit;
    }
    return part + (digits * 2 >= unit);
}

}  // namespace

std::string ToText(Fixed value) {
    const auto bits = static_cast<std::uint64_t>(value.Raw);
    // Unsigned negation also works for the lowest number, whose magnitude no int64 holds.
    const std::uint64_t magnitude = value.Raw < 0 ? 0 - bits : bits;
    std::string text = (value.Raw < 0 ? "-" : "") + std::to_string(magnitude / One);
    const std::uint64_t part = magnitude % One;
    if (part == 0) return text;
    // Five decimals always tell it apart.
    for (std::uint64_t unit = 10;; unit *= 10) {
        // For part 6554 and unit 10 this gives 1, and 1 / 10 leads back to 6554, hence "0.1".
        const std::uint64_t digits = (part * unit + One / 2) / One;
        if (digits == unit || NearestPart(digits, unit) != part) continue;
        // The added unit keeps leading zeros: 5 of 100 becomes "105", then "05".
        return text + "." + std::to_string(unit + digits).substr(1);
    }
}

bool ReadFixed(std::string_view text, Fixed& result) noexcept {
    const bool isNegative = text.starts_with('-');
    if (isNegative) text.remove_prefix(1);
    const std::string_view whole = text.substr(0, text.find('.'));
    std::string_view decimals = text.substr(whole.size());
    if (!decimals.empty()) decimals.remove_prefix(1);
    if (whole.empty() || !std::ranges::all_of(whole, IsDigit) || !std::ranges::all_of(decimals, IsDigit) ||
        (decimals.empty() && whole.size() != text.size()) || decimals.size() > MostDecimals)
        return false;

    std::uint64_t units = 0;
    // The one above the limit admits the lowest number, and units * One stays within 2^63.
    if (std::from_chars(whole.data(), whole.data() + whole.size(), units).ec != std::errc() ||
        units > Highest / One + 1)
        return false;
    std::uint64_t digits = 0, unit = 1;
    for (const char digit : decimals) {
        digits = digits * 10 + static_cast<std::uint64_t>(digit - '0');
        unit *= 10;
    }
    const std::uint64_t magnitude = units * One + NearestPart(digits, unit);
    if (magnitude > Highest + isNegative) return false;
    result = Fixed::FromRaw(static_cast<std::int64_t>(isNegative ? 0 - magnitude : magnitude));
    return true;
}

}  // namespace Simulation
