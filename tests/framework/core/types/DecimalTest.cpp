/*
 * Checks decimal numbers made of a 96-bit integer, a sign and a count of decimals. They remember
 * trailing zeros, so 1.50 and 1.5 differ in text but compare equal. Parsing, sums and conversions
 * round to what fits, with ties going to the even digit, and throw when the integer part is too
 * large. The tests go from texts to the stored words, then to arithmetic, order, other number
 * types and finally to words that parsing would not give.
 */
#include <gtest/gtest.h>
#include <limits>

#include "framework/core/base/Exceptions.h"
#include "framework/core/types/Decimal.h"

namespace Varnis {
namespace {

// 2 to the power of 96, less one: all three words of the number are full.
constexpr const char* kLargest = "79228162514264337593543950335";

TEST(DecimalTest, TextsComeBackWithTheirDecimals) {
    // The flags hold the sign in the top bit and the decimals in bits 16 to 23. Thus -0.050 is 50
    // with 0x80030000: negative, three decimals.
    const struct {
        const char* text;
        const char* shown;
        std::uint32_t words[4];  // low, middle and high word, flags
    } cases[] = {
        {"0", "0", {0, 0, 0, 0}},
        {"1.50", "1.50", {150, 0, 0, 0x00020000}},
        {" -0.050 ", "-0.050", {50, 0, 0, 0x80030000}},
        {"1,234.5-", "-1234.5", {12345, 0, 0, 0x80010000}},
        {".5", "0.5", {5, 0, 0, 0x00010000}},
        {"4294967296", "4294967296", {0, 1, 0, 0}},
        {kLargest, kLargest, {0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF, 0}},
        // Texts with more digits than fit are rounded, with ties to even.
        {"0.00000000000000000000000000015", "0.0000000000000000000000000002", {2, 0, 0, 0x001C0000}},
        {"0.00000000000000000000000000025", "0.0000000000000000000000000002", {2, 0, 0, 0x001C0000}},
        {"9.99999999999999999999999999999",
         "10.000000000000000000000000000",
         {0x10000000, 0x3E250261, 0x204FCE5E, 0x001B0000}},
        {"79228162514264337593543950335.4", kLargest, {0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF, 0}},
    };
    // Rounding the row of nines to 28 decimals would need the integer 10 to the power of 29, which
    // is too large. One more decimal is given up, which leaves 10 to the power of 28 with 27
    // decimals, 0x1B in the flags.
    for (const auto& [text, shown, words] : cases) {
        const Decimal number = Decimal::Parse(text);
        EXPECT_EQ(number.ToString(), shown) << text;
        EXPECT_EQ(number.Lo(), words[0]) << text;
        EXPECT_EQ(number.Mid(), words[1]) << text;
        EXPECT_EQ(number.Hi(), words[2]) << text;
        EXPECT_EQ(number.Flags(), words[3]) << text;
    }
    for (const char* text : {"", "-", "1.2.3", "1e5", "(1)", "--1", "1 2", "0x10"}) {
        EXPECT_THROW(Decimal::Parse(text), FormatException) << text;
    }
    // The first text is a tie above an odd number, so it rounds up and past the limit, whereas .4
    // above was rounded down and fitted.
    for (const char* text : {"79228162514264337593543950335.5", "100000000000000000000000000000"}) {
        EXPECT_THROW(Decimal::Parse(text), OverflowException) << text;
    }
}

TEST(DecimalTest, SumsAreExactWhileTheyFit) {
    // A sum takes the larger count of decimals, so 1.5 and -1.50 give 0.00. If there is no room
    // for them, the sum is rounded: 10 to the power of 28 fills 29 digits, and the added 0.25 is
    // lost.
    const struct {
        const char* a;
        const char* b;
        const char* sum;
    } cases[] = {
        {"0.1", "0.2", "0.3"},
        {"1.5", "-1.50", "0.00"},
        {"1", "-0.0000000000000000000000000001", "0.9999999999999999999999999999"},
        {"-999.9", "-0.1", "-1000.0"},
        {"5", "-12.25", "-7.25"},
        {kLargest, "-1", "79228162514264337593543950334"},
        {kLargest, "0.4", kLargest},
        {"10000000000000000000000000000", "0.25", "10000000000000000000000000000"},
    };
    for (const auto& [a, b, sum] : cases) {
        EXPECT_EQ((Decimal::Parse(a) + Decimal::Parse(b)).ToString(), sum) << a << " + " << b;
        // Adding in both orders makes each operand take its turn at being brought to the decimals
        // of the other.
        EXPECT_EQ((Decimal::Parse(b) + Decimal::Parse(a)).ToString(), sum) << b << " + " << a;
        EXPECT_EQ(Decimal::Parse(sum) - Decimal::Parse(a) + Decimal::Parse(a), Decimal::Parse(sum));
    }
    // A zero that comes out of a sum carries no sign.
    EXPECT_EQ((Decimal(-1) + 1).Flags(), 0u);
    EXPECT_THROW(Decimal::Parse(kLargest) + 1, OverflowException);
}

TEST(DecimalTest, ComparesByValue) {
    const char* const ascending[] = {"-100", "-1.5", "-0.01", "0.00", "0.0001", "0.25", "0.3", "1.0", "100"};
    for (std::size_t i = 0; i < std::size(ascending); ++i) {
        for (std::size_t k = 0; k < std::size(ascending); ++k) {
            EXPECT_EQ(Decimal::Parse(ascending[i]) <=> Decimal::Parse(ascending[k]), i <=> k)
                << ascending[i] << " " << ascending[k];
        }
    }
    for (const auto& [a, b] :
         {std::pair("1", "1.000"), std::pair("0", "-0.00"), std::pair("-2.50", "-2.5")}) {
        EXPECT_EQ(Decimal::Parse(a), Decimal::Parse(b));
        // Numbers that compare equal need the same hash to work as keys, so neither trailing zeros
        // nor the sign of a zero may enter it.
        EXPECT_EQ(Decimal::Parse(a).Hash(), Decimal::Parse(b).Hash()) << a;
    }
}

TEST(DecimalTest, ConvertsToOtherNumbers) {
    EXPECT_EQ(Decimal(std::numeric_limits<std::int64_t>::min()).ToString(), "-9223372036854775808");
    EXPECT_EQ(Decimal(std::numeric_limits<std::uint64_t>::max()).ToUInt64(), UINT64_MAX);
    EXPECT_EQ(Decimal(0.1).ToString(), "0.1");
    // A double is taken over with 15 significant digits.
    EXPECT_EQ(Decimal(1.0 / 3).ToString(), "0.333333333333333");
    // A float gets fewer digits than a double. With 15 of them the result would show the error of
    // the float, 0.100000001490116.
    EXPECT_EQ(Decimal(0.1f).ToString(), "0.1");
    EXPECT_EQ(Decimal(-1e28).ToString(), "-10000000000000000000000000000");
    // Too small for 28 decimals, the number becomes 0. Being too large is an error, as the next
    // line shows.
    EXPECT_EQ(Decimal(1e-40), 0);
    EXPECT_THROW(Decimal(8e28), OverflowException);
    EXPECT_THROW(Decimal{std::numeric_limits<double>::quiet_NaN()}, OverflowException);
    EXPECT_THROW(Decimal{std::numeric_limits<float>::infinity()}, OverflowException);

    // Ties go to the even neighbour on both sides of zero, but 2.50001 is past the tie and gives
    // 3. The last number lies below the 64-bit range and still passes, as it is rounded before the
    // range is checked.
    const struct {
        const char* text;
        std::int64_t integer;
    } cases[] = {{"2.5", 2},     {"3.5", 4}, {"-2.5", -2}, {"-3.5", -4},
                 {"2.50001", 3}, {"0.5", 0}, {"0.05", 0},  {"-9223372036854775808.4", INT64_MIN}};
    for (const auto& [text, integer] : cases) EXPECT_EQ(Decimal::Parse(text).ToInt64(), integer) << text;
    // The tie rounds up to the even 9223372036854775808, one more than fits.
    EXPECT_THROW(Decimal::Parse("9223372036854775807.5").ToInt64(), OverflowException);
    EXPECT_THROW(Decimal(-1).ToUInt64(), OverflowException);
    EXPECT_EQ(Decimal::Parse("-0.1").ToDouble(), -0.1);
}

// Words from outside may name more decimals than a valid number can have.
TEST(DecimalTest, StrangeWordsAreHarmless) {
    // Bits 16 to 23 name 255 decimals. The text therefore has a sign, a zero, a point and 255
    // digits, 258 characters in all.
    const Decimal strange = Decimal::FromWords(7, 0, 0, 0x80FFFFFF);
    EXPECT_EQ(strange.Flags(), 0x80FFFFFFu);
    EXPECT_EQ(strange.ToString().size(), 258u);
    EXPECT_LT(strange, 0);
    // The value is so close to zero that it vanishes in the sum, but it still compares as
    // negative.
    EXPECT_EQ(strange + 1, 1);
    EXPECT_EQ(strange.ToInt64(), 0);
}

}  // namespace
}  // namespace Varnis
