#include "framework/core/types/BigInteger.h"

#include <algorithm>

#include "framework/core/util/NumberText.h"
#include "framework/core/util/Utf16.h"

namespace Varnis {

namespace {

// Ten to the power of the digits that one step of the conversions handles.
constexpr std::uint32_t kStep = 1'000'000'000;
constexpr std::size_t kStepDigits = 9;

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
    bytes[8] = negative ? 0xFF : 0;
    *this = FromBytes(bytes);
}

BigInteger BigInteger::FromBytes(std::span<const std::uint8_t> bytes) {
    // The top byte says nothing when it only repeats the sign of the byte below.
    std::size_t size = bytes.size();
    while (size > 1 && bytes[size - 1] == (bytes[size - 2] >= 0x80 ? 0xFF : 0)) --size;
    if (size == 1 && bytes[0] == 0) size = 0;
    BigInteger result;
    result.bytes_.assign(bytes.begin(), bytes.begin() + static_cast<std::ptrdiff_t>(size));
    return result;
}

std::vector<std::uint8_t> BigInteger::ToBytes() const {
    return bytes_.empty() ? std::vector<std::uint8_t>{0} : bytes_;
}

NumberDigits BigInteger::ToDigits() const {
    std::vector<std::uint8_t> rest = bytes_;
    if (IsNegative()) Negate(rest);
    NumberDigits result;
    result.IsNegative = IsNegative();
    while (!rest.empty()) {
        std::uint64_t remainder = 0;
        for (auto byte = rest.rbegin(); byte != rest.rend(); ++byte) {
            remainder = remainder << 8 | *byte;
            *byte = static_cast<std::uint8_t>(remainder / kStep);
            remainder %= kStep;
        }
        while (!rest.empty() && rest.back() == 0) rest.pop_back();
        for (std::size_t digit = 0; digit < kStepDigits; ++digit, remainder /= 10) {
            result.Digits += static_cast<char>('0' + remainder % 10);
        }
    }
    std::reverse(result.Digits.begin(), result.Digits.end());
    result.Exponent = static_cast<std::int32_t>(result.Digits.size());
    result.DropLeadingZeros();
    return result;
}

BigInteger BigInteger::FromDigits(const NumberDigits& digits) {
    std::vector<std::uint8_t> bytes;
    const std::string text = digits.ToFixedText(0);
    std::string_view rest = text;
    if (digits.IsNegative) rest.remove_prefix(1);
    while (!rest.empty()) {
        std::uint64_t factor = 1;
        std::uint64_t carry = 0;
        for (; factor < kStep && !rest.empty(); rest.remove_prefix(1), factor *= 10) {
            carry = carry * 10 + static_cast<std::uint64_t>(rest.front() - '0');
        }
        for (std::uint8_t& byte : bytes) {
            carry += byte * factor;
            byte = static_cast<std::uint8_t>(carry);
            carry >>= 8;
        }
        for (; carry != 0; carry >>= 8) bytes.push_back(static_cast<std::uint8_t>(carry));
    }
    bytes.push_back(0);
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
    return std::lexicographical_compare_three_way(a.bytes_.rbegin(), a.bytes_.rend(), b.bytes_.rbegin(),
                                                  b.bytes_.rend());
}

std::size_t BigInteger::Hash() const noexcept {
    return std::hash<std::string_view>()(AsText(bytes_));
}

}  // namespace Varnis
