/*
 * Widens its input beyond 16 fraction bits, computes there, and brings the result back to Fixed at
 * the very end.
 */
#include "platform/lockstep/numbers/FixedMath.h"

#include <cmath>

#include "platform/lockstep/numbers/Precise.h"

namespace Lockstep::FixedMath {

namespace {

constexpr std::int64_t FullTurn = 411774;

constexpr std::int64_t ToPrecise(Fixed angle) noexcept {
    // The remainder stays below one turn and keeps the sign of the angle, so the shift from 16 to
    // 30 fraction bits cannot overflow.
    return (angle.Raw % FullTurn) << 14;
}

}  // namespace

Fixed Sqrt(Fixed value) noexcept {
    if (value.Raw <= 0) return Fixed::Zero;
    // The square of the result has twice its fraction bits, which may need more than 64.
    using Wide = unsigned __int128;
    const Wide square = static_cast<Wide>(value.Raw) << 16;
    // The double is only a guess. The loops below settle it in integers, however it was rounded:
    // for 2, `square` is 2^33 and the root ends at 92681.
    auto root = static_cast<std::uint64_t>(std::sqrt(static_cast<double>(value.Raw) * 65536.0));
    while (static_cast<Wide>(root) * root > square) --root;
    while (static_cast<Wide>(root + 1) * (root + 1) <= square) ++root;
    return Fixed::FromRaw(static_cast<std::int64_t>(root));
}

Fixed Sin(Fixed angle) noexcept {
    return Precise::Round(Precise::Sine(ToPrecise(angle)));
}

Fixed Cos(Fixed angle) noexcept {
    return Precise::Round(Precise::Cosine(ToPrecise(angle)));
}

Fixed Atan2(Fixed y, Fixed x) noexcept {
    return Precise::Round(Precise::Angle(y.Raw, x.Raw));
}

}  // namespace Lockstep::FixedMath
