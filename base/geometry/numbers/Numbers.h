#pragma once

#include <concepts>
#include <limits>
#include <type_traits>

namespace Varnis {

// Arithmetic that never ends in undefined behaviour or in a trap of the processor.

// Integer division, rounding toward zero. Anything divided by 0 is 0; the smallest number divided by -1 wraps
// to itself.
template <std::integral T>
constexpr T Divide(T dividend, std::type_identity_t<T> divisor) noexcept {
    if (divisor == 0) return 0;
    if constexpr (std::signed_integral<T>) {
        if (divisor == -1)
            return static_cast<T>(std::make_unsigned_t<T>(0) - std::make_unsigned_t<T>(dividend));
    }
    return static_cast<T>(dividend / divisor);
}

// What Divide leaves over, with the sign of the dividend; for a zero divisor the dividend itself.
template <std::integral T>
constexpr T Remainder(T dividend, std::type_identity_t<T> divisor) noexcept {
    if (divisor == 0) return dividend;
    if constexpr (std::signed_integral<T>) {
        if (divisor == -1) return 0;
    }
    return static_cast<T>(dividend % divisor);
}

// A floating-point number cut toward zero. Out of range gives the nearest end of To's range, not-a-number
// gives 0, so the answer is the same on every processor.
template <std::integral To, std::floating_point From>
constexpr To TruncateTo(From value) noexcept {
    // The first number above To's range is a power of two and therefore exact.
    constexpr From end = static_cast<From>(std::numeric_limits<To>::max() / 2 + 1) * 2;
    constexpr From begin = static_cast<From>(std::numeric_limits<To>::min());
    if (value != value) return 0;
    if (value >= end) return std::numeric_limits<To>::max();
    if (value <= begin) return std::numeric_limits<To>::min();
    return static_cast<To>(value);
}

}  // namespace Varnis
