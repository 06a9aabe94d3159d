/*
 * Checks a value that is kept between two limits, and a decimal number with five places held as an
 * integer. The range tests change one object step by step, so an expectation depends on the calls
 * before it. The setters return whether the range has changed.
 */
#include <gtest/gtest.h>

#include "framework/core/util/FixedFloat.h"
#include "framework/core/util/Range.h"

namespace Varnis {
namespace {

template <class T>
void ExpectRange(const Range<T>& range, T value, T min, T max) {
    EXPECT_EQ(range.Value(), value);
    EXPECT_EQ(range.Min(), min);
    EXPECT_EQ(range.Max(), max);
}

TEST(RangeTest, KeepsTheValueInside) {
    ExpectRange(RangeValue(0, 5, 10), 5, 5, 10);
    // Limits in the wrong order are swapped, and the 20 is then cut to the upper one.
    RangeValue range(20, 10, 5);
    ExpectRange(range, 10, 5, 10);
    EXPECT_FALSE(range.SetValue(15));
    EXPECT_FALSE(range.Add(0));
    EXPECT_TRUE(range.Add(-3));
    // A minimum above the maximum is refused; it does not push the maximum up.
    EXPECT_FALSE(range.SetMin(12));
    EXPECT_FALSE(range.SetMin(5));
    EXPECT_TRUE(range.SetMin(6));
    ExpectRange(range, 7, 6, 10);
    EXPECT_FALSE(range.SetMax(5));
    EXPECT_TRUE(range.SetMax(6));
    ExpectRange(range, 6, 6, 6);
    // A sum that does not fit into the type also ends at the limit.
    RangeValue wide(INT32_MAX - 1, 0, INT32_MAX);
    EXPECT_TRUE(wide.Add(INT32_MAX));
    ExpectRange(wide, INT32_MAX, 0, INT32_MAX);
}

TEST(RangeTest, SetMaxKeepsTheProportionOnDemand) {
    Range<std::int64_t> range(50, 0, 100);
    EXPECT_TRUE(range.SetMax(200, true));
    ExpectRange<std::int64_t>(range, 100, 0, 200);
    EXPECT_TRUE(range.SetMax(3, true));
    ExpectRange<std::int64_t>(range, 2, 0, 3);  // 1.5 exactly, but the change of -98.5 is cut to -98
    RangeValueF broken(1, 0, 4);
    EXPECT_TRUE(broken.SetMax(2, true));
    // Floating-point ranges keep the fraction: 1 of 4 becomes 0.5 of 2.
    ExpectRange(broken, 0.5f, 0.0f, 2.0f);
    // With a maximum of 0 there is no proportion to keep.
    RangeValue empty(0, -10, 0);
    EXPECT_TRUE(empty.SetMax(20, true));
    ExpectRange(empty, 0, -10, 20);
}

TEST(RangeTest, ShowsItsProgress) {
    Range<std::int64_t> range(30, 20, 60);
    // Progress is measured from the minimum: (30 - 20) / (60 - 20).
    EXPECT_EQ(range.Rate(), 0.25);
    EXPECT_EQ(range.ToString(), "10/40");
    EXPECT_EQ(range.ToStringPercent(), "25%");
    range.Reset(0);
    EXPECT_EQ(range.Rate(), 1);
    EXPECT_EQ(range.ToStringPercent(), "100%");
    // The distance between these limits is 2^64 - 1, which fits only an unsigned 64-bit integer.
    const Range<std::int64_t> widest(INT64_MAX, INT64_MIN, INT64_MAX);
    EXPECT_EQ(widest.ToStringPercent(), "100%");
    EXPECT_EQ(widest.ToString(), "18446744073709551615/18446744073709551615");
}

TEST(FixedFloatTest, KeepsFiveDecimals) {
    EXPECT_EQ(ffloat(1.5).value, 150000);
    // Further places are cut towards zero: -100000.9 becomes -100000.
    EXPECT_EQ(ffloat(-1.000009).value, -100000);
    EXPECT_EQ(ffloat(7).value, 700000);
    // The raw product 200000 * 150000 carries the factor 100000 twice, so one has to be divided
    // out.
    EXPECT_EQ((ffloat(2) * ffloat(1.5)).value, 300000);
    EXPECT_EQ((ffloat(1) / ffloat(3)).value, 33333);
    // Dividing by zero gives 0 and does not trap.
    EXPECT_EQ((ffloat(1) / 0).value, 0);
    EXPECT_EQ(ffloat::ToInt32(-2.9), -2);
    EXPECT_EQ(ffloat::ToDouble(0.25f), 0.25);
}

}  // namespace
}  // namespace Varnis
