#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace Varnis {

struct NumberDigits;

// An exact decimal number of up to 28 or 29 digits: a 96-bit integer with a sign, divided by a power of ten.
// The number of decimals is kept, so 1.50 stays "1.50", though it equals 1.5.
class Decimal {
public:
    static constexpr std::int32_t MaxScale = 28;

    constexpr Decimal() = default;
    constexpr Decimal(std::integral auto value) noexcept : Decimal(value < 0, Magnitude(value)) {}
    // Rounded to the 15 (double) or 7 (float) digits that such a number holds safely. What no decimal can
    // hold raises OverflowException.
    explicit Decimal(double value);
    explicit Decimal(float value);

    // The four words of files and messages: the integer hi:mid:lo; the flags hold the number of decimals in
    // bits 16 to 23 and the sign in bit 31. The words are not checked.
    static constexpr Decimal FromWords(std::uint32_t lo, std::uint32_t mid, std::uint32_t hi,
                                       std::uint32_t flags) noexcept {
        Decimal result;
        result.lo_ = lo;
        result.mid_ = mid;
        result.hi_ = hi;
        result.flags_ = flags;
        return result;
    }
    constexpr std::uint32_t Lo() const noexcept { return lo_; }
    constexpr std::uint32_t Mid() const noexcept { return mid_; }
    constexpr std::uint32_t Hi() const noexcept { return hi_; }
    constexpr std::uint32_t Flags() const noexcept { return flags_; }

    // The number of decimals.
    constexpr std::int32_t Scale() const noexcept { return (flags_ >> 16) & 0xFF; }
    constexpr bool IsZero() const noexcept { return (lo_ | mid_ | hi_) == 0; }
    constexpr bool IsNegative() const noexcept { return (flags_ & kSign) != 0 && !IsZero(); }

    // The nearest integer, ties to even; OverflowException when it does not fit.
    std::int64_t ToInt64() const;
    std::uint64_t ToUInt64() const;
    // The nearest floating-point number.
    double ToDouble() const;
    float ToFloat() const;

    // All digits, also zeros at the end: "-12.50".
    std::string ToString() const;
    // Reads white space, a sign before or after the number, "," between groups of digits and "." before the
    // decimals. Digits that do not fit are rounded away, ties to even. Raises FormatException or
    // OverflowException.
    static Decimal Parse(std::string_view text);

    NumberDigits ToDigits() const;
    // Rounds what does not fit, ties to even; false, and 0, for a number that is too large.
    static bool FromDigits(const NumberDigits& digits, Decimal& result);

    constexpr Decimal operator-() const noexcept { return FromWords(lo_, mid_, hi_, flags_ ^ kSign); }
    // Exact as long as the sum fits; otherwise decimals are rounded away, ties to even. A sum that is too
    // large raises OverflowException.
    Decimal operator+(const Decimal& other) const;
    Decimal operator-(const Decimal& other) const { return *this + -other; }

    // By value: 1.0 equals 1.
    friend bool operator==(const Decimal& a, const Decimal& b) noexcept { return (a <=> b) == 0; }
    friend std::strong_ordering operator<=>(const Decimal& a, const Decimal& b) noexcept;

    std::size_t Hash() const noexcept;

private:
    static constexpr std::uint32_t kSign = 0x80000000;

    static constexpr std::uint64_t Magnitude(std::integral auto value) noexcept {
        const auto wide = static_cast<std::uint64_t>(value);
        return value < 0 ? 0 - wide : wide;
    }
    constexpr Decimal(bool negative, std::uint64_t magnitude) noexcept
        : lo_(static_cast<std::uint32_t>(magnitude)),
          mid_(static_cast<std::uint32_t>(magnitude >> 32)),
          flags_(negative ? kSign : 0) {}

    std::uint32_t lo_ = 0;
    std::uint32_t mid_ = 0;
    std::uint32_t hi_ = 0;
    std::uint32_t flags_ = 0;
};

}  // namespace Varnis

template <>
struct std::hash<Varnis::Decimal> {
    std::size_t operator()(const Varnis::Decimal& number) const noexcept { return number.Hash(); }
};
