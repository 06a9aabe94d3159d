/*
 * Checks that fixed-point numbers with 16 bits behind the point become short decimal text and come
 * back unchanged. ToText and ReadFixed are tested alone with chosen values, and together over
 * whole ranges of fractions. Raw 65536 is 1, so one step is about 0.0000153, and five decimals are
 * enough to tell neighbours apart.
 */
#include <gtest/gtest.h>

#include "simulation/model/records/FixedText.h"

namespace Simulation {
namespace {

using Lockstep::Fixed;

// 0.1 * 65536 is 6553.6, which rounds to 6554, so one digit names that number. Both 0.00001 and
// 0.00002 would read back as raw 1; the one closer to 0.0000153 is expected. INT64_MIN has no
// positive counterpart in 64 bits, so the sign can't simply be stripped from the raw value.
TEST(FixedText, TakesTheFewestDigitsThatNameTheNumber) {
    const struct {
        std::int64_t raw;
        const char* text;
    } cases[] = {{0, "0"},
                 {65536, "1"},
                 {-32768, "-0.5"},
                 {6554, "0.1"},
                 {6553, "0.09999"},
                 {1, "0.00002"},
                 {65535, "0.99998"},
                 {-1, "-0.00002"},
                 {205887, "3.14159"},
                 {INT64_MAX, "140737488355327.99998"},
                 {INT64_MIN, "-140737488355328"}};
    for (const auto& one : cases) EXPECT_EQ(ToText(Fixed::FromRaw(one.raw)), one.text);
}

TEST(FixedText, EveryFractionComesBack) {
    for (const std::int64_t whole : {0, 1, -1, 70000})
        for (int part = 0; part < 65536; ++part) {
            // With whole = -1 this covers every step from -1 up to just below 0. The product needs
            // 64 bits, since 70000 * 65536 is about 4.6 billion.
            const Fixed value = Fixed::FromRaw(whole * 65536 + part);
            Fixed read;
            ASSERT_TRUE(ReadFixed(ToText(value), read));
            ASSERT_EQ(read, value) << ToText(value);
        }
}

TEST(FixedText, ReadsTheNearestNumber) {
    // 0.00000762939453125 is exactly half a step. Such ties go away from zero, to 1 or -1, and the
    // slightly smaller number before it goes to 0.
    const struct {
        const char* text;
        std::int64_t raw;
    } cases[] = {{"0.0000152587890625", 1},      {"0.00000762939453124", 0}, {"0.00000762939453125", 1},
                 {"-0.00000762939453125", -1},   {"007.50", 491520},         {"-0", 0},
                 {"0.999999999999999999", 65536}};
    for (const auto& one : cases) {
        Fixed read;
        EXPECT_TRUE(ReadFixed(one.text, read)) << one.text;
        EXPECT_EQ(read.Raw, one.raw) << one.text;
    }
    // 140737488355328 is 2^47, one step above the largest number, while its negative is still the
    // smallest valid one. The last text is refused for its many decimals, although its value lies
    // within the range.
    for (const char* const text :
         {"", "-", ".5", "5.", "1e5", "1,5", " 1", "1 ", "+1", "0x1", "1.5.5", "--1", "140737488355328",
          "-140737488355328.00001", "99999999999999999999", "0.0000000000000000001"}) {
        Fixed read;
        EXPECT_FALSE(ReadFixed(text, read)) << text;
    }
}

}  // namespace
}  // namespace Simulation
