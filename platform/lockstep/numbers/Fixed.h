#pragma once

#include <compare>
#include <cstdint>

#include "base/geometry/numbers/Numbers.h"

namespace Lockstep {

// A signed number with 16 fraction bits, the only kind that the simulation computes with: every machine gets
// the same bits. What is too large wraps; anything divided by 0 is 0.
struct Fixed {
    std::int64_t Raw = 0;

    static const Fixed Zero;
    static const Fixed One;
    static const Fixed Half;
    static const Fixed Pi;
    static const Fixed MaxValue;
    static const Fixed MinValue;

    constexpr Fixed() noexcept = default;
    constexpr Fixed(int whole) noexcept : Raw(static_cast<std::int64_t>(whole) << 16) {}

    static constexpr Fixed FromRaw(std::int64_t raw) noexcept {
        Fixed fixed;
        fixed.Raw = raw;
        return fixed;
    }
    // Rounds toward zero. For values from the view, and for constants.
    static constexpr Fixed FromFloat(float value) noexcept {
        return FromRaw(Varnis::TruncateTo<std::int64_t>(value * 65536.0f));
    }

    constexpr float ToFloat() const noexcept { return static_cast<float>(Raw) / 65536.0f; }
    // Rounds down, also below zero.
    constexpr int ToInt() const noexcept { return static_cast<int>(Raw >> 16); }

    constexpr Fixed operator-() const noexcept { return FromRaw(-Raw); }
    constexpr Fixed& operator+=(Fixed other) noexcept { return *this = *this + other; }
    constexpr Fixed& operator-=(Fixed other) noexcept { return *this = *this - other; }
    constexpr Fixed& operator*=(Fixed other) noexcept { return *this = *this * other; }
    constexpr Fixed& operator/=(Fixed other) noexcept { return *this = *this / other; }

    friend constexpr Fixed operator+(Fixed a, Fixed b) noexcept { return FromRaw(a.Raw + b.Raw); }
    friend constexpr Fixed operator-(Fixed a, Fixed b) noexcept { return FromRaw(a.Raw - b.Raw); }
    friend constexpr Fixed operator*(Fixed a, Fixed b) noexcept { return FromRaw((a.Raw * b.Raw) >> 16); }
    // Rounds toward zero.
    friend constexpr Fixed operator/(Fixed a, Fixed b) noexcept {
        return FromRaw(Varnis::Divide(a.Raw << 16, b.Raw));
    }
    // The result has the sign of the dividend.
    friend constexpr Fixed operator%(Fixed a, Fixed b) noexcept {
        return FromRaw(Varnis::Remainder(a.Raw, b.Raw));
    }
    friend constexpr auto operator<=>(Fixed, Fixed) noexcept = default;
};

inline constexpr Fixed Fixed::Zero{};
inline constexpr Fixed Fixed::One{1};
inline constexpr Fixed Fixed::Half = Fixed::FromRaw(32768);
inline constexpr Fixed Fixed::Pi = Fixed::FromRaw(205887);
inline constexpr Fixed Fixed::MaxValue = Fixed::FromRaw(INT64_MAX);
inline constexpr Fixed Fixed::MinValue = Fixed::FromRaw(INT64_MIN);

}  // namespace Lockstep
