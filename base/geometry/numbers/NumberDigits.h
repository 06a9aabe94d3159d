#pragma once

#include <concepts>
#include <cstdint>
#include <string>

namespace Varnis {

// A number as its decimal digits: 0.Digits times ten to the power of Exponent. Every text of every kind of
// number is made from this and read through it. Digits begins with no zero and is empty for 0; zeros at its
// end are decimals that somebody wrote, as in 1.50.
struct NumberDigits {
    std::string Digits;
    std::int32_t Exponent = 0;
    bool IsNegative = false;

    enum class Halves : std::uint8_t { AwayFromZero, ToEven };

    static NumberDigits Of(std::integral auto value) {
        const auto wide = static_cast<std::uint64_t>(value);
        return OfInteger(value < 0, value < 0 ? 0 - wide : wide);
    }
    // The fewest digits that read back as the same number. The number must be finite.
    static NumberDigits Of(double value);
    static NumberDigits Of(float value);

    // How many digits stand after the decimal point.
    std::int32_t Decimals() const noexcept;

    // The digit at a place counted from the point: -1 holds the units, 0 the tenths.
    char DigitAt(std::int32_t place) const noexcept;

    // Rounds to `count` digits, or keeps all when there are fewer.
    void RoundTo(std::int32_t count, Halves halves);
    // Drops zeros at the front, which are not allowed there.
    void DropLeadingZeros();
    void DropTrailingZeros();

    // "-12.50": an optional sign and at least one digit before the point.
    std::string ToFixedText(std::int32_t decimals) const;
    // Like ToFixedText, or "1.25E+16" for a number with more than maxDigits digits before the point or with
    // four zeros behind it. Zeros at the end are not shown.
    std::string ToGeneralText(std::int32_t maxDigits) const;

private:
    static NumberDigits OfInteger(bool negative, std::uint64_t magnitude);
};

}  // namespace Varnis
