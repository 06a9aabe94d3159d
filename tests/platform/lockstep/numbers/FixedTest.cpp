/*
 * Pins the number type, its roots, angles, curves and random numbers to exact results, so that
 * even a change in the last bit can fail a test. Many checks compare raw values, where one step is
 * 1/65536. Roots are checked in 128-bit integers, angles against the double functions of the
 * standard library.
 */
#include <cmath>

#include "platform/lockstep/numbers/Fixed.h"
#include "platform/lockstep/numbers/FixedCurve.h"
#include "platform/lockstep/numbers/FixedMath.h"
#include "platform/lockstep/numbers/FixedRandom.h"

namespace Lockstep {
namespace {

constexpr Fixed Raw(std::int64_t raw) {
    return Fixed::FromRaw(raw);
}

TEST(Fixed, RoundsEachOperationInItsOwnDirection) {
    EXPECT_EQ(Raw(-1) * Raw(1), Raw(-1)) << "products round down";
    // -65536 / 3 is -21845.33, which rounding down would turn into -21846.
    EXPECT_EQ(Fixed(-1) / 3, Raw(-21845)) << "quotients round toward zero";
    EXPECT_EQ(Fixed(7) / 0, Fixed(0));
    EXPECT_EQ(Fixed(-7) % 4, Fixed(-3));
    EXPECT_EQ(Raw(-1).ToInt(), -1);
    EXPECT_EQ(Fixed::FromFloat(-1.70158f), Raw(-111514));
    // The true quotient is 2^79 raw steps, and its low 64 bits are all zero.
    EXPECT_EQ(Fixed::MinValue / Raw(-1), Raw(0)) << "what is too large wraps";
    EXPECT_EQ(Fixed::MaxValue + Raw(1), Fixed::MinValue);
}

TEST(FixedMath, RootIsTheLargestNumberWhoseSquareFits) {
    for (const std::int64_t raw :
         {std::int64_t{1}, std::int64_t{2}, std::int64_t{65535}, std::int64_t{65536}, std::int64_t{9} << 32,
          (std::int64_t{9} << 32) - 1, std::int64_t{1} << 47, INT64_MAX - 1, INT64_MAX}) {
        const auto root = static_cast<unsigned __int128>(FixedMath::Sqrt(Raw(raw)).Raw);
        // Squaring the root doubles its 16 fraction bits, so the input is shifted to match;
        // INT64_MAX then takes 79 bits. For raw 1 this is 65536, and the root is 256.
        const auto square = static_cast<unsigned __int128>(raw) << 16;
        EXPECT_TRUE(root * root <= square && (root + 1) * (root + 1) > square) << raw;
    }
    EXPECT_EQ(FixedMath::Sqrt(-4), Fixed(0));
}

TEST(FixedMath, SinesAndAnglesAreCorrectToTheLastBit) {
    for (std::int64_t raw = -500000; raw <= 500000; raw += 37) {
        // A full turn counts as exactly 411774 steps, although 2 pi is nearer to 411774.83, so the
        // reference angle is reduced in the same way.
        const double angle = static_cast<double>(raw % 411774) / 65536;
        ASSERT_NEAR(static_cast<double>(FixedMath::Sin(Raw(raw)).Raw), std::sin(angle) * 65536, 0.51) << raw;
        ASSERT_NEAR(static_cast<double>(FixedMath::Cos(Raw(raw)).Raw), std::cos(angle) * 65536, 0.51) << raw;
        const Fixed x = Raw(raw * 3 + 11), y = Raw(raw * raw % 1000003 - 500000);
        const double expected = std::atan2(static_cast<double>(y.Raw), static_cast<double>(x.Raw)) * 65536;
        ASSERT_NEAR(static_cast<double>(FixedMath::Atan2(y, x).Raw), expected, 0.51) << raw;
    }
    EXPECT_EQ(FixedMath::Sin(Fixed::Pi), Fixed(0));
    EXPECT_EQ(FixedMath::Cos(-Fixed::Pi), Fixed(-1));
    EXPECT_EQ(FixedMath::Atan2(Fixed::MinValue, Fixed::MinValue), Raw(-154416));
    EXPECT_EQ(FixedMath::Atan2(0, 0), Fixed(0));
}

TEST(FixedCurve, IsExactOnItsKeysAndSmoothBetween) {
    // The keys are given out of order, and two share the time 5: the curve arrives at -3 and jumps
    // to 4, the later one in the list.
    const FixedCurve curve({{2, 10, 0, 0}, {0, 0, 0, 5}, {5, -3, 0, 0}, {5, 4, 0, 0}});
    EXPECT_EQ(curve.StartTime(), Fixed(0));
    EXPECT_EQ(curve.EndTime(), Fixed(5));
    EXPECT_EQ(curve.Evaluate(-1), Fixed(0));
    EXPECT_EQ(curve.Evaluate(2), Fixed(10));
    EXPECT_EQ(curve.Evaluate(5), Fixed(4));
    EXPECT_EQ(curve.Evaluate(9), Fixed(4));
    // Half-way, the value is the mean of both ends, plus an eighth of the length times the difference of the
    // slopes.
    EXPECT_EQ(curve.Evaluate(1), Fixed::FromFloat(6.25f));
    EXPECT_NEAR(curve.Evaluate(Raw(5 * 65536 - 1)).ToFloat(), -3.0f, 0.001f);
    EXPECT_EQ(FixedCurve().Evaluate(1), Fixed(0));
}

TEST(FixedRandom, EverySeedGivesItsOwnEvenNumbersWithinTheRange) {
    FixedRandom a = FixedRandom::FromSeed(0);
    FixedRandom b = FixedRandom::FromSeed(1);
    // These three numbers must never change, because replays depend on them.
    EXPECT_EQ(a.Next(0, 1000000), 435194);
    EXPECT_EQ(a.Next(0, 1000000), 748399);
    EXPECT_EQ(b.Next(0, 1000000), 31830);

    int drawn[6] = {};
    // The upper end is excluded, so 3 never comes and the index stays within 0 to 5.
    for (int count = 0; count < 60000; ++count) ++drawn[a.Next(-3, 3) + 3];
    for (const int count : drawn) EXPECT_NEAR(count, 10000, 500);

    bool last = false;
    for (int count = 0; count < 100; ++count) {
        EXPECT_EQ(a.Next(Raw(5), Raw(6)), Raw(5));
        last |= a.NextInclusive(Raw(5), Raw(6)) == Raw(6);
    }
    EXPECT_TRUE(last);
    EXPECT_EQ(a.Next(4, 4), 4);
    EXPECT_EQ(a.Next(4, -4), 4);
    EXPECT_EQ(a.NextInclusive(Fixed(4), Fixed(-4)), Fixed(4));
    EXPECT_EQ(a.NextInclusive(Fixed(4), Fixed(4)), Fixed(4));
    // This only has to return: the width of the range does not fit in 32 signed bits, and that of
    // the next one, 2^64, not even in 64.
    a.Next(INT32_MIN, INT32_MAX);
    a.NextInclusive(Fixed::MinValue, Fixed::MaxValue);
}

}  // namespace
}  // namespace Lockstep
