#pragma once

#include "platform/lockstep/numbers/FixedVector3.h"
#include "platform/lockstep/numbers/Precise.h"

// Numbers of the physics: places and lengths are Fixed, as in the frame, and directions are precise
// (Precise.h). Measuring along a direction, and going back, then loses nothing that a frame could hold.
namespace Lockstep {

using Direction = Precise::Vector;

// For loops over X, Y and Z.
inline constexpr std::array<Fixed FixedVector3::*, 3> Parts{&FixedVector3::X, &FixedVector3::Y,
                                                            &FixedVector3::Z};

// The opposite of ToParts.
constexpr FixedVector3 FromParts(const Precise::Vector& parts) noexcept {
    return {Fixed::FromRaw(parts[0]), Fixed::FromRaw(parts[1]), Fixed::FromRaw(parts[2])};
}

constexpr Fixed Along(const FixedVector3& vector, const Direction& direction) noexcept {
    return Fixed::FromRaw((vector.X.Raw * direction[0] + vector.Y.Raw * direction[1] +
                           vector.Z.Raw * direction[2] + Precise::One / 2) >>
                          30);
}
constexpr FixedVector3 Times(const Direction& direction, Fixed length) noexcept {
    const auto part = [length](std::int64_t share) {
        return Fixed::FromRaw((share * length.Raw + Precise::One / 2) >> 30);
    };
    return {part(direction[0]), part(direction[1]), part(direction[2])};
}
constexpr Direction Opposite(const Direction& direction) noexcept {
    return {-direction[0], -direction[1], -direction[2]};
}
// An axis of the world that lies well apart from a direction.
constexpr Direction AxisBeside(const Direction& direction) noexcept {
    const bool isSteep = direction[1] > Precise::One / 2 || direction[1] < -Precise::One / 2;
    return isSteep ? Direction{Precise::One, 0, 0} : Direction{0, Precise::One, 0};
}
// Zero for a vector of zero.
inline Direction DirectionOf(const FixedVector3& vector) noexcept {
    return Precise::Normalise(ToParts(vector));
}
constexpr FixedVector3 ToVector(const Direction& direction) noexcept {
    return {Precise::Round(direction[0]), Precise::Round(direction[1]), Precise::Round(direction[2])};
}

}  // namespace Lockstep
