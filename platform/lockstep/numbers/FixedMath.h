#pragma once

#include "platform/lockstep/numbers/Fixed.h"

namespace Lockstep::FixedMath {

constexpr Fixed Abs(Fixed value) noexcept {
    return value.Raw < 0 ? -value : value;
}
// -1, 0 or 1.
constexpr int Sign(Fixed value) noexcept {
    return (value.Raw > 0) - (value.Raw < 0);
}
constexpr Fixed Min(Fixed a, Fixed b) noexcept {
    return b < a ? b : a;
}
constexpr Fixed Max(Fixed a, Fixed b) noexcept {
    return a < b ? b : a;
}
constexpr Fixed Clamp(Fixed value, Fixed min, Fixed max) noexcept {
    return Min(Max(value, min), max);
}
// `t` is limited to 0..1.
constexpr Fixed Lerp(Fixed from, Fixed to, Fixed t) noexcept {
    return from + (to - from) * Clamp(t, Fixed::Zero, Fixed::One);
}

// Rounded down; 0 for a negative number.
Fixed Sqrt(Fixed value) noexcept;

// Angles in radians. A full turn is 411774 / 65536.
Fixed Sin(Fixed angle) noexcept;
Fixed Cos(Fixed angle) noexcept;
// The angle of the point (x, y), between -Pi and Pi; 0 for the origin.
Fixed Atan2(Fixed y, Fixed x) noexcept;

}  // namespace Lockstep::FixedMath
