/*
 * Checks the conversion of values between numbers, characters, texts, flags and dates at run time.
 * One table lists conversions that work, the other those that fail, and Try turns the exception of
 * a failure into an outcome the tables can name. Overflow means a value outside the range of the
 * target, Format a text that cannot be read, and Cast a pair of types with no conversion.
 */
#include <cmath>
#include <gtest/gtest.h>

#include "framework/core/types/Convert.h"

namespace Varnis {
namespace {

enum class Outcome { Ok, Overflow, Format, Cast };

// Leaves the result untouched on failure. An exception of another kind passes through and fails
// the test.
Outcome Try(const Value& value, const TypeInfo& type, Value& result) {
    try {
        result = Convert(value, type);
        return Outcome::Ok;
    } catch (const OverflowException&) {
        return Outcome::Overflow;
    } catch (const FormatException&) {
        return Outcome::Format;
    } catch (const InvalidCastException&) {
        return Outcome::Cast;
    }
}

TEST(ConvertTest, KindsBecomeOneAnother) {
    // Fractions are rounded to the nearest integer, with ties to even: 2.5 gives 2 and 3.5 gives
    // 4. The range is judged after rounding, so -0.4 fits an unsigned type as 0 and 255.4 fits a
    // byte.
    const struct {
        Value from;
        Value to;
    } cases[] = {
        {2.5, 2},
        {3.5, 4},
        {-2.5f, std::int64_t{-2}},
        {Decimal::Parse("0.5"), std::uint8_t{0}},
        {Decimal::Parse("255.4"), std::uint8_t{255}},
        {-0.4, 0u},
        {true, 1},
        {true, 1.0},
        {u'A', std::int16_t{65}},
        {66, u'B'},
        {"\u4f60", u'\u4f60'},
        {" -12 ", -12},
        {"1.5e3", 1500.0},
        {"1,234.50", Decimal::Parse("1234.50")},
        {INT64_MAX, 9223372036854775807.0},
        {0.1, Decimal::Parse("0.1")},
        {UINT64_MAX, Decimal(UINT64_MAX)},
        {-1, true},
        {0.0, false},
        {" TRUE ", true},
        {12, "12"},
        {false, "False"},
        {"2024-01-31", DateTime(2024, 1, 31)},
    };
    for (const auto& [from, to] : cases) {
        Value result;
        // The type of the expected value also serves as the target type, so the table needs no
        // third column.
        EXPECT_EQ(Try(from, to.Type(), result), Outcome::Ok) << from.ToString();
        EXPECT_EQ(result, to) << from.ToString() << " to " << to.Type().FullName();
    }
}

TEST(ConvertTest, RefusesTheRest) {
    // 2147483647.5 is a tie and rounds to the even 2147483648, one above the largest 32-bit
    // integer. The text "300" is a good number that does not fit a byte, hence Overflow, while
    // "1.5" is no text of an integer, hence Format.
    const struct {
        Value from;
        const TypeInfo& type;
        Outcome outcome;
    } cases[] = {
        {256, TypeOf<std::uint8_t>(), Outcome::Overflow},
        {-1, TypeOf<std::uint64_t>(), Outcome::Overflow},
        {2147483647.5, TypeOf<std::int32_t>(), Outcome::Overflow},
        {0x1p63, TypeOf<std::int64_t>(), Outcome::Overflow},
        {std::nan(""), TypeOf<std::int32_t>(), Outcome::Overflow},
        {Decimal(-1), TypeOf<std::uint32_t>(), Outcome::Overflow},
        {1e30, TypeOf<Decimal>(), Outcome::Overflow},
        {"300", TypeOf<std::uint8_t>(), Outcome::Overflow},
        {"1.5", TypeOf<std::int32_t>(), Outcome::Format},
        {"1", TypeOf<bool>(), Outcome::Format},
        {"ab", TypeOf<char16_t>(), Outcome::Format},
        {u'A', TypeOf<double>(), Outcome::Cast},
        {1.5, TypeOf<char16_t>(), Outcome::Cast},
        {DateTime(), TypeOf<std::int64_t>(), Outcome::Cast},
        {5, TypeOf<TimeSpan>(), Outcome::Cast},
        {nullptr, TypeOf<std::int32_t>(), Outcome::Cast},
    };
    for (const auto& [from, type, outcome] : cases) {
        Value result;
        EXPECT_EQ(Try(from, type, result), outcome) << from.ToString() << " to " << type.FullName();
    }
    // Null is refused for a number but stays null for a text.
    EXPECT_TRUE(Convert(nullptr, TypeOf<std::string>()).IsNull());
    EXPECT_EQ(Convert(TimeSpan(5), TypeOf<Value>()), Value(TimeSpan(5)));
    EXPECT_EQ(ConvertTo<std::int32_t>("7"), 7);
}

}  // namespace
}  // namespace Varnis
