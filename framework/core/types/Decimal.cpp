/*
 * Converts and calculates by way of NumberDigits, a string of digits whose Exponent tells how many
 * of them stand before the decimal point. ToDigits unpacks the 96-bit integer into this form and
 * FromDigits packs it again, rounding what does not fit. Floating-point input and sums end in
 * FromDigits and turn its false into OverflowException. Comparison and hashing ignore zeros at the
 * end, so that equal values with different scales agree.
 */
#include "framework/core/types/Decimal.h"

#include <algorithm>
#include <tuple>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/NumberText.h"

namespace Varnis {

namespace {

constexpr std::int32_t kMostDigits = 29;
// The first integer too large for three 32-bit words. It has 29 digits, which is where kMostDigits
// comes from.
constexpr unsigned __int128 kEnd = static_cast<unsigned __int128>(1) << 96;

Decimal FromFloat(auto value, std::int32_t safeDigits) {
    // Also refuses infinity and not-a-number.
    if (!(value > -1e30f && value < 1e30f)) throw OverflowException();
    NumberDigits digits = NumberDigits::Of(value);
    digits.RoundTo(safeDigits, NumberDigits::Halves::ToEven);
    // FromDigits counts digits after the point as decimals, so 0.5 held as 5000 would get a scale
    // of 4.
    digits.DropTrailingZeros();
    Decimal result;
    if (!Decimal::FromDigits(digits, result)) throw OverflowException();
    return result;
}

template <class T>
T ToInteger(const Decimal& number) {
    NumberDigits digits = number.ToDigits();
    // Exponent is the count of digits before the point, so this rounds to a whole number: 2.5 has
    // digits 25 and Exponent 1 and becomes 2.
    digits.RoundTo(digits.Exponent, NumberDigits::Halves::ToEven);
    return ParseNumber<T>(digits.ToFixedText(0));
}

}  // namespace

Decimal::Decimal(double value) : Decimal(FromFloat(value, 15)) {}

Decimal::Decimal(float value) : Decimal(FromFloat(value, 7)) {}

NumberDigits Decimal::ToDigits() const {
    unsigned __int128 rest = hi_;
    // mid_ is widened first, as a 32-bit value cannot be shifted by 32.
    rest = rest << 64 | std::uint64_t{mid_} << 32 | lo_;
    NumberDigits result;
    result.IsNegative = IsNegative();
    // Yields the last digit first, hence the reversal below. Zero yields no digits.
    for (; rest != 0; rest /= 10) result.Digits += static_cast<char>('0' + static_cast<int>(rest % 10));
    std::reverse(result.Digits.begin(), result.Digits.end());
    // 1.50 is 150 with scale 2, so Exponent is 1; 0.05 is 5 with scale 2, so Exponent is -1.
    result.Exponent = static_cast<std::int32_t>(result.Digits.size()) - Scale();
    return result;
}

bool Decimal::FromDigits(const NumberDigits& digits, Decimal& result) {
    result = {};
    const auto written = static_cast<std::int32_t>(digits.Digits.size());
    if (written > 0 && digits.Exponent > kMostDigits) return false;
    // 29 digits may or may not fit, 28 always do.
    const std::int32_t most = std::min(kMostDigits, digits.Exponent + MaxScale);
    for (std::int32_t count = most; count >= std::min(most, kMostDigits - 1); --count) {
        // Starts from the given digits again, since rounding an already rounded number could shift
        // the result.
        NumberDigits rounded = digits;
        rounded.RoundTo(count, NumberDigits::Halves::ToEven);
        const std::int32_t scale =
            std::clamp(static_cast<std::int32_t>(rounded.Digits.size()) - rounded.Exponent, 0, MaxScale);
        unsigned __int128 magnitude = 0;
        // Places count from the point: -1 is the ones, 0 the first decimal. 12.5 runs from -2 to 0
        // and gives 125.
        for (std::int32_t place = -rounded.Exponent; place < scale; ++place) {
            magnitude = magnitude * 10 + static_cast<unsigned>(rounded.DigitAt(place) - '0');
        }
        // Twenty-nine digits that begin with 9 exceed the limit; a second pass with 28 helps if a
        // decimal can be given up.
        if (magnitude >= kEnd) continue;
        result = FromWords(static_cast<std::uint32_t>(magnitude), static_cast<std::uint32_t>(magnitude >> 32),
                           static_cast<std::uint32_t>(magnitude >> 64),
                           static_cast<std::uint32_t>(scale) << 16 | (digits.IsNegative ? kSign : 0));
        return true;
    }
    return false;
}

std::int64_t Decimal::ToInt64() const {
    return ToInteger<std::int64_t>(*this);
}

std::uint64_t Decimal::ToUInt64() const {
    return ToInteger<std::uint64_t>(*this);
}

double Decimal::ToDouble() const {
    // Reading the decimal text avoids a division of two converted numbers, which could round more
    // than once.
    return ParseNumber<double>(ToString());
}

float Decimal::ToFloat() const {
    return ParseNumber<float>(ToString());
}

std::string Decimal::ToString() const {
    return ToDigits().ToFixedText(Scale());
}

Decimal Decimal::Parse(std::string_view text) {
    return ParseNumber<Decimal>(text);
}

Decimal Decimal::operator+(const Decimal& other) const {
    const NumberDigits a = ToDigits();
    const NumberDigits b = other.ToDigits();
    NumberDigits sum;
    const std::int32_t decimals = std::max(Scale(), other.Scale());
    // One place more than either number has, for the last carry.
    const std::int32_t first = -std::max({a.Exponent, b.Exponent, 0}) - 1;
    sum.Exponent = -first;
    sum.Digits.resize(static_cast<std::size_t>(decimals - first));

    const bool subtracts = a.IsNegative != b.IsNegative;
    // With different signs the smaller magnitude is taken from the larger, so no borrow is left at
    // the front. The result then has the sign of the larger.
    const bool isTurned =
        subtracts && (IsNegative() ? -*this : *this) < (other.IsNegative() ? -other : other);
    sum.IsNegative = isTurned ? b.IsNegative : a.IsNegative;
    int carry = 0;
    for (std::int32_t place = decimals - 1; place >= first; --place) {
        const int upper = (isTurned ? b : a).DigitAt(place) - '0';
        const int lower = (isTurned ? a : b).DigitAt(place) - '0';
        // The added 10 keeps the value between 0 and 29, so digit / 10 - 1 is the next carry. 5 +
        // 7 gives 22: write 2, carry 1. 3 - 8 gives 5: write 5, carry -1.
        const int digit = 10 + upper + (subtracts ? -lower : lower) + carry;
        carry = digit / 10 - 1;
        sum.Digits[static_cast<std::size_t>(place - first)] = static_cast<char>('0' + digit % 10);
    }
    sum.DropLeadingZeros();
    // -1 + 1 would otherwise be a negative zero.
    sum.IsNegative = sum.IsNegative && !sum.Digits.empty();
    Decimal result;
    if (!FromDigits(sum, result)) throw OverflowException();
    return result;
}

std::strong_ordering operator<=>(const Decimal& a, const Decimal& b) noexcept {
    // The operands are swapped because true ranks above false, while a negative number ranks
    // below.
    if (a.IsNegative() != b.IsNegative()) return b.IsNegative() <=> a.IsNegative();
    if (a.IsNegative()) return -b <=> -a;
    if (a.Scale() == b.Scale()) {
        return std::tuple(a.hi_, a.mid_, a.lo_) <=> std::tuple(b.hi_, b.mid_, b.lo_);
    }
    // Must come before the exponents are compared, as the Exponent of a zero depends on its scale
    // alone.
    if (a.IsZero() || b.IsZero()) return b.IsZero() <=> a.IsZero();
    NumberDigits left = a.ToDigits();
    NumberDigits right = b.ToDigits();
    if (left.Exponent != right.Exponent) return left.Exponent <=> right.Exponent;
    left.DropTrailingZeros();
    right.DropTrailingZeros();
    // Both strings start at the same place, so text order is number order: 15 comes before 151.
    return left.Digits <=> right.Digits;
}

std::size_t Decimal::Hash() const noexcept {
    NumberDigits digits = ToDigits();
    digits.DropTrailingZeros();
    const std::size_t hash = std::hash<std::string>()(digits.Digits);
    // Zeros of different scale are equal but differ in Exponent, so it is left out for them.
    return digits.Digits.empty()
               ? hash
               : hash * 31 + static_cast<std::size_t>(digits.Exponent) * 2 + digits.IsNegative;
}

}  // namespace Varnis
