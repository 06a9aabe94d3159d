#pragma once

#include <array>
#include <cstdint>

#include "platform/lockstep/numbers/Fixed.h"

// What vectors and rotations compute with inside one function: integers with 30 fraction bits, here called
// precise. Sixteen bits would lose the angle between two directions that are nearly equal.
namespace Lockstep::Precise {

constexpr std::int64_t One = std::int64_t{1} << 30;
constexpr std::int64_t Pi = 3373259426;

constexpr std::int64_t Multiply(std::int64_t a, std::int64_t b) noexcept {
    return (a * b) >> 30;
}
// To the nearest.
constexpr Fixed Round(std::int64_t precise) noexcept {
    return Fixed::FromRaw((precise + (1 << 13)) >> 14);
}

// Rounded down, exactly.
std::uint64_t Root(std::uint64_t value) noexcept;

// Angles are precise radians.
std::int64_t Sine(std::int64_t angle) noexcept;
std::int64_t Cosine(std::int64_t angle) noexcept;
// Both sides in the same unit, whatever it is.
std::int64_t Angle(std::int64_t y, std::int64_t x) noexcept;
std::int64_t FromDegrees(Fixed degrees) noexcept;
Fixed ToDegrees(std::int64_t angle) noexcept;

using Vector = std::array<std::int64_t, 3>;

constexpr Vector Cross(const Vector& a, const Vector& b) noexcept {
    return {(a[1] * b[2] - a[2] * b[1]) >> 30, (a[2] * b[0] - a[0] * b[2]) >> 30,
            (a[0] * b[1] - a[1] * b[0]) >> 30};
}
constexpr std::int64_t Dot(const Vector& a, const Vector& b) noexcept {
    return (a[0] * b[0] + a[1] * b[1] + a[2] * b[2]) >> 30;
}

// The same direction with length One, for numbers of any unit and size. Zero stays zero.
template <std::size_t Size>
std::array<std::int64_t, Size> Normalise(std::array<std::int64_t, Size> vector) noexcept;

}  // namespace Lockstep::Precise
