#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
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
// Rounds to the nearest.
constexpr Fixed Round(std::int64_t precise) noexcept {
    return Fixed::FromRaw((precise + (1 << 13)) >> 14);
}

constexpr std::uint64_t Magnitude(std::int64_t value) noexcept {
    return value < 0 ? 0 - static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
}
// The exact root, rounded down.
inline std::uint64_t Root(std::uint64_t value) noexcept {
    // The processor's root is at most one off for numbers above its 53 bits.
    auto root = static_cast<std::uint64_t>(static_cast<std::int64_t>(std::sqrt(static_cast<double>(value))));
    if (root > UINT32_MAX) root = UINT32_MAX;
    while (root * root > value) --root;
    while (root < UINT32_MAX && (root + 1) * (root + 1) <= value) ++root;
    return root;
}

// Angles are precise radians.
std::int64_t Sine(std::int64_t angle) noexcept;
std::int64_t Cosine(std::int64_t angle) noexcept;
// The angle of the point (x, y). Both can have any unit, as long as it is the same.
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
std::array<std::int64_t, Size> Normalise(const std::array<std::int64_t, Size>& vector) noexcept {
    std::uint64_t largest = 0;
    int parts = 0;
    for (const std::int64_t part : vector) {
        largest = std::max(largest, Magnitude(part));
        parts += part != 0;
    }
    std::array<std::int64_t, Size> unit{};
    if (parts == 0) return unit;
    // A shortcut with the same result, but without a square root: much in a battle points straight up or
    // ahead.
    if (parts == 1) {
        for (std::size_t i = 0; i < Size; ++i) unit[i] = vector[i] == 0 ? 0 : vector[i] < 0 ? -One : One;
        return unit;
    }
    // With 30 bits in the largest part, neither the squares nor the quotients need more than 64 bits.
    const int excess = static_cast<int>(std::bit_width(largest)) - 30;
    std::uint64_t squares = 0;
    for (std::size_t i = 0; i < Size; ++i) {
        unit[i] = excess > 0 ? vector[i] >> excess : vector[i] << -excess;
        squares += static_cast<std::uint64_t>(unit[i] * unit[i]);
    }
    const std::int64_t length = static_cast<std::int64_t>(Root(squares));
    for (std::int64_t& part : unit) part = (part << 30) / length;
    return unit;
}

}  // namespace Lockstep::Precise
