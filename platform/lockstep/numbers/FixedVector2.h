/*
 * Holds a pair of Fixed parts and computes on it with the same wrapping and rounding as Fixed.
 * Sums, differences and scaling work on each part alone. Dot and Cross join the raw parts in 64
 * bits and shift only once, and squared lengths are built on Dot.
 */
#pragma once

#include "platform/lockstep/numbers/Fixed.h"

namespace Lockstep {

struct FixedVector2 {
    Fixed X;
    Fixed Y;

    constexpr FixedVector2() noexcept = default;
    constexpr FixedVector2(Fixed x, Fixed y) noexcept : X(x), Y(y) {}

    // The squares must fit in 64 bits, which holds up to a length of about 46340. Very short
    // vectors give 0: a single raw part of 255 squares to 65025, less than one raw step.
    constexpr Fixed SqrLength() const noexcept { return Dot(*this, *this); }
    Fixed Length() const noexcept;
    // With length 1; zero stays zero.
    FixedVector2 Normalized() const noexcept;

    static constexpr Fixed Dot(const FixedVector2& a, const FixedVector2& b) noexcept {
        // Adding before the shift keeps what two separate roundings would lose: raw products of
        // 40000 and 40000 give 1 instead of 0.
        return Fixed::FromRaw((a.X.Raw * b.X.Raw + a.Y.Raw * b.Y.Raw) >> 16);
    }
    static constexpr Fixed Cross(const FixedVector2& a, const FixedVector2& b) noexcept {
        // Positive when `b` lies from `a` in the direction from X towards Y: (1, 0) and (0, 1)
        // give 1. The shift rounds down, so swapping the vectors may change the last bit as well
        // as the sign.
        return Fixed::FromRaw((a.X.Raw * b.Y.Raw - a.Y.Raw * b.X.Raw) >> 16);
    }
    static Fixed Distance(const FixedVector2& a, const FixedVector2& b) noexcept { return (a - b).Length(); }
    // Zero when `onto` is zero.
    static FixedVector2 Project(const FixedVector2& vector, const FixedVector2& onto) noexcept;
    // In degrees, from 0 to 180; 0 when one of the vectors is zero.
    static Fixed Angle(const FixedVector2& from, const FixedVector2& to) noexcept;
    // In degrees, from -180 to 180; positive from X towards Y.
    static Fixed SignedAngle(const FixedVector2& from, const FixedVector2& to) noexcept;

    constexpr FixedVector2 operator-() const noexcept { return {-X, -Y}; }
    constexpr FixedVector2& operator+=(const FixedVector2& other) noexcept { return *this = *this + other; }
    constexpr FixedVector2& operator-=(const FixedVector2& other) noexcept { return *this = *this - other; }
    friend constexpr FixedVector2 operator+(const FixedVector2& a, const FixedVector2& b) noexcept {
        return {a.X + b.X, a.Y + b.Y};
    }
    friend constexpr FixedVector2 operator-(const FixedVector2& a, const FixedVector2& b) noexcept {
        return {a.X - b.X, a.Y - b.Y};
    }
    friend constexpr FixedVector2 operator*(const FixedVector2& vector, Fixed factor) noexcept {
        return {vector.X * factor, vector.Y * factor};
    }
    friend constexpr FixedVector2 operator*(Fixed factor, const FixedVector2& vector) noexcept {
        return vector * factor;
    }
    friend constexpr FixedVector2 operator/(const FixedVector2& vector, Fixed divisor) noexcept {
        // Rounds each part toward zero, unlike the product, which rounds down. A divisor of 0
        // gives the zero vector.
        return {vector.X / divisor, vector.Y / divisor};
    }
    friend constexpr bool operator==(const FixedVector2&, const FixedVector2&) noexcept = default;
};

}  // namespace Lockstep
