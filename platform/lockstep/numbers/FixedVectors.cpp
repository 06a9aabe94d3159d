/*
 * Computes lengths, projections and angles of vectors. Directions are scaled to length 1 with 30
 * fraction bits, and results return to the 16 bits of Fixed only at the end. The functions for two
 * parts add a Z of zero and use those for three, so both follow the same rules for zero vectors
 * and rounding.
 */
#include <bit>

#include "platform/lockstep/numbers/FixedVector2.h"
#include "platform/lockstep/numbers/FixedVector3.h"
#include "platform/lockstep/numbers/Precise.h"

namespace Lockstep {

namespace {

constexpr FixedVector3 Widen(const FixedVector2& vector) noexcept {
    return {vector.X, vector.Y, Fixed::Zero};
}

}  // namespace

Fixed FixedVector3::Length() const noexcept {
    std::uint64_t squares = 0;
    std::uint64_t all = 0;
    Precise::Vector parts = ToParts(*this);
    for (std::int64_t& part : parts) {
        if (part < 0) part = -part;
        // The combined bits are as wide as the largest part, which is all that the shift below
        // needs.
        all |= static_cast<std::uint64_t>(part);
    }
    // Above 32767, parts lose their last bits, so that the sum of their squares fits.
    const int excess = std::max(0, static_cast<int>(std::bit_width(all)) - 31);
    for (const std::int64_t part : parts) {
        const std::uint64_t shifted = static_cast<std::uint64_t>(part) >> excess;
        // Each shifted part is below 2^31, so three squares stay below 3 * 2^62 and fit in 64
        // bits.
        squares += shifted * shifted;
    }
    return Fixed::FromRaw(static_cast<std::int64_t>(Precise::Root(squares) << excess));
}

FixedVector3 FixedVector3::Project(const FixedVector3& vector, const FixedVector3& onto) noexcept {
    const Precise::Vector unit = Precise::Normalise(ToParts(onto));
    // The length keeps the unit of `vector`, as the 30 bits of `unit` are shifted out again. For
    // (3, 4, 0) onto (2, 0, 0) it is 3, and the result is (3, 0, 0).
    const std::int64_t length = Precise::Dot(ToParts(vector), unit);
    const auto along = [length](std::int64_t part) { return Fixed::FromRaw((length * part) >> 30); };
    return {along(unit[0]), along(unit[1]), along(unit[2])};
}

Fixed FixedVector3::Angle(const FixedVector3& from, const FixedVector3& to) noexcept {
    if (from == to) return 0;
    const Precise::Vector a = Precise::Normalise(ToParts(from));
    const Precise::Vector b = Precise::Normalise(ToParts(to));
    const Precise::Vector cross = Precise::Cross(a, b);
    // Sine and cosine together stay exact near 0 and 180 degrees, where the cosine alone hardly
    // changes. The root is never negative, so the angle ends between 0 and 180.
    const std::uint64_t sine = Precise::Root(
        static_cast<std::uint64_t>(cross[0] * cross[0] + cross[1] * cross[1] + cross[2] * cross[2]));
    return Precise::ToDegrees(Precise::Angle(static_cast<std::int64_t>(sine), Precise::Dot(a, b)));
}

Fixed FixedVector3::SignedAngle(const FixedVector3& from, const FixedVector3& to,
                                const FixedVector3& axis) noexcept {
    const Precise::Vector cross =
        Precise::Cross(Precise::Normalise(ToParts(from)), Precise::Normalise(ToParts(to)));
    const Fixed angle = Angle(from, to);
    // Only the sign of this product counts. From Right to Up about Forward the cross product
    // points along the axis, which gives 90; from Up to Right it gives -90.
    return Precise::Dot(cross, Precise::Normalise(ToParts(axis))) < 0 ? -angle : angle;
}

Fixed FixedVector2::Length() const noexcept {
    return Widen(*this).Length();
}

FixedVector2 FixedVector2::Normalized() const noexcept {
    const FixedVector3 unit = Widen(*this).Normalized();
    return {unit.X, unit.Y};
}

FixedVector2 FixedVector2::Project(const FixedVector2& vector, const FixedVector2& onto) noexcept {
    const FixedVector3 along = FixedVector3::Project(Widen(vector), Widen(onto));
    return {along.X, along.Y};
}

Fixed FixedVector2::Angle(const FixedVector2& from, const FixedVector2& to) noexcept {
    return FixedVector3::Angle(Widen(from), Widen(to));
}

Fixed FixedVector2::SignedAngle(const FixedVector2& from, const FixedVector2& to) noexcept {
    // With this axis, a turn from X towards Y is positive.
    return FixedVector3::SignedAngle(Widen(from), Widen(to), FixedVector3::Forward);
}

}  // namespace Lockstep
