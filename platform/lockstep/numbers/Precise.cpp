#include "platform/lockstep/numbers/Precise.h"

namespace Lockstep::Precise {

namespace {

// A degree in radians, with 38 fraction bits: the result has 30 exact ones also for angles of many turns.
constexpr std::int64_t DegreeWith38Bits = 4797524517;

// The series of the arc tangent, for ratios up to 0.4143 either way.
std::int64_t SmallAngle(std::int64_t ratio) noexcept {
    const std::int64_t square = Multiply(ratio, ratio);
    std::int64_t sum = One / 21;
    for (int divisor = 19; divisor >= 1; divisor -= 2) sum = One / divisor - Multiply(square, sum);
    return Multiply(ratio, sum);
}

}  // namespace

std::int64_t Sine(std::int64_t angle) noexcept {
    angle %= 2 * Pi;
    if (angle < 0) return -Sine(-angle);
    if (angle > Pi) return -Sine(angle - Pi);
    if (angle > Pi / 2) angle = Pi - angle;
    // The series up to the thirteenth power.
    const std::int64_t square = Multiply(angle, angle);
    std::int64_t sum = One;
    for (int power = 13; power >= 3; power -= 2) sum = One - Multiply(square, sum) / (power * (power - 1));
    return Multiply(angle, sum);
}

std::int64_t Cosine(std::int64_t angle) noexcept {
    return Sine(angle % (2 * Pi) + Pi / 2);
}

std::int64_t Angle(std::int64_t y, std::int64_t x) noexcept {
    std::uint64_t high = Magnitude(y);
    std::uint64_t wide = Magnitude(x);
    const bool steep = high > wide;
    if (steep) std::swap(high, wide);
    std::int64_t angle = 0;
    // Directions along an axis are frequent, and need no division.
    if (high != 0) {
        const int excess = std::max(0, static_cast<int>(std::bit_width(wide)) - 33);
        const std::int64_t ratio = static_cast<std::int64_t>(((high >> excess) << 30) / (wide >> excess));
        // Above 22.5 degrees the rest to 45 is the smaller angle.
        constexpr std::int64_t Middle = 444758426;
        angle =
            ratio <= Middle ? SmallAngle(ratio) : Pi / 4 + SmallAngle(((ratio - One) << 30) / (ratio + One));
    }
    if (steep) angle = Pi / 2 - angle;
    if (x < 0) angle = Pi - angle;
    return y < 0 ? -angle : angle;
}

std::int64_t FromDegrees(Fixed degrees) noexcept {
    const std::int64_t raw = degrees.Raw % (std::int64_t{720} << 16);
    return (raw * DegreeWith38Bits) >> 24;
}

Fixed ToDegrees(std::int64_t angle) noexcept {
    constexpr std::int64_t RadianWith24Bits = 961263669;
    return Fixed::FromRaw((angle * RadianWith24Bits + (std::int64_t{1} << 37)) >> 38);
}

}  // namespace Lockstep::Precise
