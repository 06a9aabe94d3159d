/*
 * Keeps an integer as trimmed two's complement bytes and turns it into decimal digits and back
 * with GMP. Numbers built here go through FromBytes, which trims them, so equal numbers have equal
 * bytes and both comparison and hashing can work on the bytes directly. GMP's import and export
 * handle magnitudes without a sign, so a negative number passes through Negate in both directions.
 */
#include "framework/core/types/BigInteger.h"

#include <algorithm>
#include <gmpxx.h>

#include "framework/core/util/NumberText.h"
#include "framework/core/util/Utf16.h"

namespace Varnis {

namespace {

// The order of bytes, as GMP names it.
constexpr int kLowestFirst = -1;

// Inverts the bytes and adds 1, with the carry moving up from the lowest byte. For -256, stored as
// 00 FF, the inverted FF plus 1 is 0x100: it leaves 00 and carries 1 into the inverted 00 above,
// which gives 00 01, or 256.
void Negate(std::vector<std::uint8_t>& bytes) {
    unsigned carry = 1;
    for (std::uint8_t& byte : bytes) {
        carry += static_cast<std::uint8_t>(~byte);
        byte = static_cast<std::uint8_t>(carry);
        carry >>= 8;
    }
}

}  // namespace

BigInteger::BigInteger(bool negative, std::uint64_t low) {
    std::uint8_t bytes[9];
    for (std::uint8_t& byte : bytes) {
        byte = static_cast<std::uint8_t>(low);
        low >>= 8;
    }
    // The ninth byte holds the sign, so an unsigned value from 2^63 up stays positive. Without it
    // 0xFFFFFFFFFFFFFFFF would read as -1.
    bytes[8] = negative ? 0xFF : 0;
    *this = FromBytes(bytes);
}

BigInteger BigInteger::FromBytes(std::span<const std::uint8_t> bytes) {
    // The top byte says nothing when it only repeats the sign of the byte below.
    std::size_t size = bytes.size();
    while (size > 1 && bytes[size - 1] == (bytes[size - 2] >= 0x80 ? 0xFF : 0)) --size;
    // The loop stops at one byte, so 0 needs this step to reach its empty form.
    if (size == 1 && bytes[0] == 0) size = 0;
    BigInteger result;
    result.bytes_.assign(bytes.begin(), bytes.begin() + static_cast<std::ptrdiff_t>(size));
    return result;
}

std::vector<std::uint8_t> BigInteger::ToBytes() const {
    return bytes_.empty() ? std::vector<std::uint8_t>{0} : bytes_;
}

NumberDigits BigInteger::ToDigits() const {
    std::vector<std::uint8_t> magnitude = bytes_;
    if (IsNegative()) Negate(magnitude);
    mpz_class number;
    mpz_import(number.get_mpz_t(), magnitude.size(), kLowestFirst, 1, 0, 0, magnitude.data());
    NumberDigits result{.Digits = number.get_str(), .IsNegative = IsNegative()};
    result.Exponent = static_cast<std::int32_t>(result.Digits.size());
    result.DropLeadingZeros();
    return result;
}

BigInteger BigInteger::FromDigits(const NumberDigits& digits) {
    const mpz_class number(digits.ToFixedText(0), 10);
    // One byte more than the number has, for its sign.
    std::vector<std::uint8_t> bytes(mpz_sizeinbase(number.get_mpz_t(), 256) + 1);
    // Export writes the magnitude alone and nothing at all for 0; the bytes above it stay 00, as
    // Negate needs. For -255 the bytes FF 00 become 01 FF.
    mpz_export(bytes.data(), nullptr, kLowestFirst, 1, 0, 0, number.get_mpz_t());
    if (digits.IsNegative) Negate(bytes);
    return FromBytes(bytes);
}

std::string BigInteger::ToString() const {
    return ToDigits().ToFixedText(0);
}

BigInteger BigInteger::Parse(std::string_view text) {
    return ParseNumber<BigInteger>(text);
}

std::strong_ordering operator<=>(const BigInteger& a, const BigInteger& b) noexcept {
    if (a.IsNegative() != b.IsNegative()) return b.IsNegative() <=> a.IsNegative();
    // Of two numbers with one sign, the longer one is further from 0.
    if (a.bytes_.size() != b.bytes_.size()) {
        return a.IsNegative() ? b.bytes_.size() <=> a.bytes_.size() : a.bytes_.size() <=> b.bytes_.size();
    }
    // With equal sign and length, unsigned comparison from the top byte is right for negative
    // numbers too: -1 is FF and -2 is FE.
    return std::lexicographical_compare_three_way(a.bytes_.rbegin(), a.bytes_.rend(), b.bytes_.rbegin(),
                                                  b.bytes_.rend());
}

std::size_t BigInteger::Hash() const noexcept {
    return std::hash<std::string_view>()(AsText(bytes_));
}

}  // namespace Varnis
