/*
 * Maps a share of the way, a fixed-point number with 16 fraction bits, to an eased share. `Ease`
 * picks the curve for an enumerator, and each curve can also be called directly. In the power
 * curves, In works on `x`, Out on what is left of the way, and InOut joins a half-size In to a
 * half-size Out at 0.5. The curves keep no state and do not clamp `x`.
 */
#include "simulation/rules/utilities/CustomEase.h"

#include "platform/lockstep/numbers/FixedMath.h"

// All clients have to get the same bits. Each product is cut off, so the order in which factors are
// multiplied counts: nobody may tidy it up.
namespace Simulation::CustomEase {
namespace {

using Lockstep::FixedMath::Cos;
using Lockstep::FixedMath::Sin;
using Lockstep::FixedMath::Sqrt;

constexpr Fixed One = Fixed::One;
constexpr Fixed Two{2};

// How far the Back curves swing.
constexpr Fixed Back = Fixed::FromRaw(111514);
// Raw 111514 + 65536, exactly one more than `Back`: at x = 1 the cubic term minus the square one
// leaves 1.
constexpr Fixed BackPlusOne = Fixed::FromRaw(177050);
constexpr Fixed BackInOut = Fixed::FromRaw(170058);

// A ball that falls, and bounces three times.
constexpr Fixed BounceHeight = Fixed::FromRaw(495616);
// Each bounce is a parabola that is lowest at `Middle`, where it has the value `Rest`: raw 49152 /
// 65536 = 0.75 for the second entry. The ends must ascend, since the search stops at the first one
// above `x`.
constexpr struct {
    Fixed End;
    Fixed Middle;
    Fixed Rest;
} Bounces[] = {
    {Fixed::FromRaw(23831), 0, 0},
    {Fixed::FromRaw(47662), Fixed::FromRaw(35746), Fixed::FromRaw(49152)},
    {Fixed::FromRaw(59578), Fixed::FromRaw(53620), Fixed::FromRaw(61440)},
    {Fixed::MaxValue, Fixed::FromRaw(62557), Fixed::FromRaw(64512)},
};

// Divides instead of shifting, so negative values are cut off towards zero: raw -3 gives -1, not
// -2. `EaseInOutBack` passes such values.
constexpr Fixed Half(Fixed value) noexcept {
    return Fixed::FromRaw(value.Raw / 2);
}
// The square times 2 ^ power, with nothing cut off in between.
constexpr Fixed SquareTimes(Fixed x, int power) noexcept {
    // Raw 200 with power 4 gives 40000 * 16 >> 16 = 9. Cut off before the factor, the square would
    // already be 0.
    return Fixed::FromRaw((x.Raw * x.Raw * (1 << power)) >> 16);
}
constexpr Fixed LeftOf(Fixed x) noexcept {
    return One - x;
}
constexpr Fixed TwiceLeftOf(Fixed x) noexcept {
    return Two - x * 2;
}

}  // namespace

Fixed EaseInSine(Fixed x) noexcept {
    return One - Cos(Half(x * Fixed::Pi));
}
Fixed EaseOutSine(Fixed x) noexcept {
    return Sin(Half(x * Fixed::Pi));
}
Fixed EaseInOutSine(Fixed x) noexcept {
    return Half(One - Cos(x * Fixed::Pi));
}

Fixed EaseInQuad(Fixed x) noexcept {
    return x * x;
}
Fixed EaseOutQuad(Fixed x) noexcept {
    const Fixed u = LeftOf(x);
    return One - u * u;
}
Fixed EaseInOutQuad(Fixed x) noexcept {
    const Fixed d = TwiceLeftOf(x);
    return x < Fixed::Half ? SquareTimes(x, 1) : One - Half(d * d);
}

Fixed EaseInCubic(Fixed x) noexcept {
    return x * (x * x);
}
Fixed EaseOutCubic(Fixed x) noexcept {
    const Fixed u = LeftOf(x);
    return One - u * u * u;
}
Fixed EaseInOutCubic(Fixed x) noexcept {
    const Fixed d = TwiceLeftOf(x);
    // The halves meet at x = 0.5: 0.5 * (4 * 0.25) on the left, 1 - 1 / 2 on the right, where `d`
    // is 1.
    return x < Fixed::Half ? x * SquareTimes(x, 2) : One - Half(d * d * d);
}

Fixed EaseInQuart(Fixed x) noexcept {
    return x * (x * (x * x));
}
Fixed EaseOutQuart(Fixed x) noexcept {
    const Fixed u = LeftOf(x);
    return One - u * u * u * u;
}
Fixed EaseInOutQuart(Fixed x) noexcept {
    const Fixed d = TwiceLeftOf(x);
    return x < Fixed::Half ? x * (x * SquareTimes(x, 3)) : One - Half(d * d * d * d);
}

Fixed EaseInQuint(Fixed x) noexcept {
    return x * (x * (x * (x * x)));
}
Fixed EaseOutQuint(Fixed x) noexcept {
    const Fixed u = LeftOf(x);
    return One - u * u * u * u * u;
}
Fixed EaseInOutQuint(Fixed x) noexcept {
    const Fixed d = TwiceLeftOf(x);
    return x < Fixed::Half ? x * (x * (x * SquareTimes(x, 4))) : One - Half(d * d * d * d * d);
}

Fixed EaseInCirc(Fixed x) noexcept {
    // `x` must not pass 1, or the number under the root turns negative.
    return One - Sqrt(One - x * x);
}
Fixed EaseOutCirc(Fixed x) noexcept {
    const Fixed a = x - One;
    return Sqrt(One - a * a);
}
Fixed EaseInOutCirc(Fixed x) noexcept {
    const Fixed d = TwiceLeftOf(x);
    return Half(x < Fixed::Half ? One - Sqrt(One - SquareTimes(x, 2)) : Sqrt(One - d * d) + One);
}

Fixed EaseInBack(Fixed x) noexcept {
    return x * (x * (x * BackPlusOne)) - x * (x * Back);
}
Fixed EaseOutBack(Fixed x) noexcept {
    // Runs from -1 to 0. At x = 0.5 the square term outweighs the negative cubic one by about
    // 0.088, so the curve is already beyond 1.
    const Fixed a = x - One;
    return a * (a * Back) + a * (a * (a * BackPlusOne)) + One;
}
Fixed EaseInOutBack(Fixed x) noexcept {
    if (x < Fixed::Half) return Half(((BackInOut * 2 + Two) * x - BackInOut) * SquareTimes(x, 2));
    const Fixed b = x * 2 - Two;
    return Half(b * b * (BackInOut + (BackInOut + One) * b) + Two);
}

Fixed EaseInBounce(Fixed x) noexcept {
    return One - EaseOutBounce(One - x);
}
Fixed EaseOutBounce(Fixed x) noexcept {
    if (x < Bounces[0].End) return x * (x * BounceHeight);
    // For x = 0.5, raw 32768 lies below 47662, so entry 1 holds: `y` is raw -2978, and the result
    // about 0.0156 + 0.75. The limit of 3 keeps the index inside the table even for
    // `Fixed::MaxValue`.
    int bounce = 1;
    while (x >= Bounces[bounce].End && bounce < 3) ++bounce;
    const Fixed y = x - Bounces[bounce].Middle;
    return y * BounceHeight * y + Bounces[bounce].Rest;
}
Fixed EaseInOutBounce(Fixed x) noexcept {
    return Half(x < Fixed::Half ? One - EaseOutBounce(One - x * 2) : EaseOutBounce(x * 2 - One) + One);
}

Fixed Ease(CustomEaseType type, Fixed x) noexcept {
    switch (type) {
// Enumerator and function must share their name. An enumerator without a line here moves evenly,
// through the default.
#define CURVE(name)            \
    case CustomEaseType::name: \
        return name(x)
        CURVE(EaseInSine);
        CURVE(EaseOutSine);
        CURVE(EaseInOutSine);
        CURVE(EaseInQuad);
        CURVE(EaseOutQuad);
        CURVE(EaseInOutQuad);
        CURVE(EaseInCubic);
        CURVE(EaseOutCubic);
        CURVE(EaseInOutCubic);
        CURVE(EaseInQuart);
        CURVE(EaseOutQuart);
        CURVE(EaseInOutQuart);
        CURVE(EaseInQuint);
        CURVE(EaseOutQuint);
        CURVE(EaseInOutQuint);
        CURVE(EaseInCirc);
        CURVE(EaseOutCirc);
        CURVE(EaseInOutCirc);
        CURVE(EaseInBack);
        CURVE(EaseOutBack);
        CURVE(EaseInOutBack);
        CURVE(EaseInBounce);
        CURVE(EaseOutBounce);
        CURVE(EaseInOutBounce);
#undef CURVE
        default:
            return x;
    }
}

}  // namespace Simulation::CustomEase
