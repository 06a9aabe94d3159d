#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Varnis {

struct NumberDigits;

// An integer of any size. It is stored, sent, compared and shown, but has no arithmetic.
class BigInteger {
public:
    BigInteger() = default;
    BigInteger(std::integral auto value) : BigInteger(value < 0, static_cast<std::uint64_t>(value)) {}

    // Two's complement, least significant byte first. ToBytes gives the shortest form: 0 is one byte 00, and
    // a positive number whose top byte has its highest bit set gets another 00. FromBytes reads an empty span
    // as 0.
    static BigInteger FromBytes(std::span<const std::uint8_t> bytes);
    std::vector<std::uint8_t> ToBytes() const;

    bool IsNegative() const noexcept { return !bytes_.empty() && bytes_.back() >= 0x80; }

    std::string ToString() const;
    // White space, a leading sign and digits; anything else raises FormatException.
    static BigInteger Parse(std::string_view text);

    NumberDigits ToDigits() const;
    // Decimals are dropped.
    static BigInteger FromDigits(const NumberDigits& digits);

    friend bool operator==(const BigInteger&, const BigInteger&) noexcept = default;
    friend std::strong_ordering operator<=>(const BigInteger& a, const BigInteger& b) noexcept;

    std::size_t Hash() const noexcept;

private:
    BigInteger(bool negative, std::uint64_t low);

    // The shortest form, but empty for 0.
    std::vector<std::uint8_t> bytes_;
};

}  // namespace Varnis

template <>
struct std::hash<Varnis::BigInteger> {
    std::size_t operator()(const Varnis::BigInteger& number) const noexcept { return number.Hash(); }
};
