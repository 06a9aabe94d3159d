/*
 * Pins how numbers become text and how text becomes numbers, with tables of cases. Floating-point
 * values are written with the fewest digits that still identify them, and the doubles are parsed
 * again to prove that nothing was lost. The second half reads text under different number styles,
 * where the result tells malformed text from a value that the type cannot hold.
 */
#include <cmath>
#include <gtest/gtest.h>
#include <limits>

#include "framework/core/util/NumberText.h"

namespace Varnis {
namespace {

TEST(NumberTextTest, FloatsUseTheFewestDigits) {
    // The table fixes where the exponent form begins: 1e14 is written out and 1e15 is not. Size
    // alone does not decide, as 1234567890123456 is larger and still written out. At the small end
    // 0.0001 stays plain and 0.00001 becomes 1E-05, with two exponent digits.
    const struct {
        double value;
        const char* text;
    } cases[] = {
        {0, "0"},
        {-0.0, "-0"},
        {60, "60"},
        {0.1, "0.1"},
        {-1234.5, "-1234.5"},
        {0.1 + 0.2, "0.30000000000000004"},
        {1e14, "100000000000000"},
        {1e15, "1E+15"},
        {1.25e16, "1.25E+16"},
        {1234567890123456, "1234567890123456"},
        {0.0001, "0.0001"},
        {0.00001, "1E-05"},
        {-1.5e-300, "-1.5E-300"},
        {std::numeric_limits<double>::max(), "1.7976931348623157E+308"},
        {std::numeric_limits<double>::denorm_min(), "5E-324"},
        {std::numeric_limits<double>::infinity(), "Infinity"},
        {-std::numeric_limits<double>::infinity(), "-Infinity"},
    };
    for (const auto& [value, text] : cases) {
        EXPECT_EQ(ToText(value), text);
        const double read = ParseNumber<double>(text);
        EXPECT_EQ(read, value) << text;
        // -0.0 and 0.0 compare equal, so a lost minus would show up only in the sign bit.
        EXPECT_EQ(std::signbit(read), std::signbit(value)) << text;
    }
    // NaN is unequal to itself and would fail the comparison in the loop above.
    EXPECT_EQ(ToText(std::nan("")), "NaN");
    EXPECT_TRUE(std::isnan(ParseNumber<double>("NaN")));

    // A float needs its own digits: widened to double, 0.1f would be written as
    // 0.10000000149011612.
    EXPECT_EQ(ToText(0.1f), "0.1");
    EXPECT_EQ(ToText(1e7f), "1E+07");
    EXPECT_EQ(ToText(16777216.0f), "16777216");
    EXPECT_EQ(ParseNumber<float>("3.4028235E+38"), std::numeric_limits<float>::max());
}

template <class T>
struct Case {
    const char* text;
    ParseResult result;
    // Failing cases leave this out, as ReadNumber is expected to store 0 when it fails.
    T value = 0;
};

template <class T>
void Check(NumberStyle style, std::initializer_list<Case<T>> cases) {
    for (const auto& [text, expected, value] : cases) {
        // Starts at 1, so a failed read that leaves its output untouched is noticed.
        T read = 1;
        EXPECT_EQ(ReadNumber(text, style, read), expected) << "\"" << text << "\"";
        EXPECT_EQ(read, value) << "\"" << text << "\"";
    }
}

TEST(NumberTextTest, ReadsStrictly) {
    constexpr auto ok = ParseResult::Ok;
    constexpr auto malformed = ParseResult::Malformed;
    constexpr auto outOfRange = ParseResult::OutOfRange;
    // Blanks may surround the number but not separate the sign from its digits. Leading zeros do
    // not count towards the range, however many there are.
    Check<std::int8_t>(NumberStyle::Integer, {{"-128", ok, -128},
                                              {"128", outOfRange},
                                              {"-129", outOfRange},
                                              {" +7\t", ok, 7},
                                              {"0000000000000000000000000000012", ok, 12},
                                              {"", malformed},
                                              {" ", malformed},
                                              {"-", malformed},
                                              {"- 5", malformed},
                                              {"5-", malformed},
                                              {"1,000", malformed},
                                              {"1.0", malformed},
                                              {"1e1", malformed},
                                              {"0x10", malformed},
                                              {"12a", malformed}});
    // "-0" fits an unsigned type, while "-1" is well formed but out of range.
    Check<std::uint8_t>(NumberStyle::Integer, {{"255", ok, 255}, {"-0", ok, 0}, {"-1", outOfRange}});
    Check<std::int64_t>(NumberStyle::Integer, {{"-9223372036854775808", ok, INT64_MIN},
                                               {"9223372036854775808", outOfRange},
                                               {"99999999999999999999999", outOfRange}});
    Check<std::uint64_t>(NumberStyle::Integer,
                         {{"18446744073709551615", ok, UINT64_MAX}, {"18446744073709551616", outOfRange}});
    // A fraction is accepted for an integer if it is zero; 12.5 is malformed, not out of range.
    // Commas need not stand at thousands: "1,2-" is 12 with a trailing minus.
    Check<std::int32_t>(NumberStyle::Number,
                        {{"1,000", ok, 1000}, {"12.00", ok, 12}, {"12.5", malformed}, {"1,2-", ok, -12}});
    // Exponents too long for an integer type still have to be judged: upwards the value is out of
    // range, downwards it ends at 0 and is fine, and a zero stays 0 with either.
    Check<double>(NumberStyle::Float, {{" 1,234.5e-1 ", ok, 123.45},
                                       {"5.", ok, 5},
                                       {".5", ok, 0.5},
                                       {".", malformed},
                                       {"1e", malformed},
                                       {"5-", malformed},
                                       {"1e400", outOfRange},
                                       {"1e99999999999", outOfRange},
                                       {"1e-99999999999", ok, 0},
                                       {"0e99999999999", ok, 0}});
    // Parentheses mean minus here, as does a trailing sign, but they have to be closed and two
    // signs are malformed.
    Check<double>(NumberStyle::Any,
                  {{"(1.5)", ok, -1.5}, {"(1.5", malformed}, {"1.5-", ok, -1.5}, {"-1-", malformed}});
}

}  // namespace
}  // namespace Varnis
