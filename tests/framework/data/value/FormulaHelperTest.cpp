/*
 * Checks the arithmetic, logic and comparisons behind formulas where plain C++ would trap, be
 * undefined or answer differently. Numbers, lazily evaluated conditions and values go through
 * overloads of the same two calls, Calculate and Compare, chosen by the type of the operator.
 */
#include <limits>

#include "framework/data/value/FormulaHelper.h"

namespace Varnis {
namespace {

using namespace Formula;
using FormulaHelper::Calculate;
using FormulaHelper::Compare;

TEST(FormulaHelper, CalculatesWithoutErrors) {
    constexpr std::int32_t lowest = std::numeric_limits<std::int32_t>::min();
    EXPECT_EQ(Calculate(7, NumericOP::DIV, 0), 0);
    EXPECT_EQ(Calculate(7, NumericOP::MOD, 0), 7);
    // The true quotient, 2147483648, does not fit into 32 bits, so the result wraps back to the
    // lowest number.
    EXPECT_EQ(Calculate(lowest, NumericOP::DIV, -1), lowest);
    EXPECT_EQ(Calculate(-7, NumericOP::MOD, 2), -1);
    EXPECT_EQ(Calculate(2147483647, NumericOP::ADD, 1), lowest);
    EXPECT_EQ(Calculate(-5.5f, NumericOP::MOD, 2.0f), -1.5f);
    EXPECT_EQ(Calculate(1.0f, NumericOP::DIV, 0.0f), std::numeric_limits<float>::infinity());

    int calls = 0;
    // Returns false on each call, as calls is at least 1 by then, and counts how often a side is
    // asked. AND stops after the first false, XOR needs both sides: 1 + 2 = 3.
    const auto no = [&] { return ++calls == 0; };
    EXPECT_FALSE(Calculate(no, BooleanOP::AND, no));
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(Calculate(no, BooleanOP::XOR, no));
    EXPECT_EQ(calls, 3);
    // An empty function does no harm while the left side decides alone. OR needs the right side
    // after a false, so it throws.
    EXPECT_FALSE(Calculate(no, BooleanOP::AND, std::function<bool()>()));
    EXPECT_THROW(Calculate(no, BooleanOP::OR, std::function<bool()>()), NullReferenceException);
}

TEST(FormulaHelper, Compares) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // NaN equals itself here and comes before numbers, unlike with the operators of C++.
    EXPECT_TRUE(Compare(nan, NumericComparisonOP::EQUAL, nan));
    EXPECT_TRUE(Compare(nan, NumericComparisonOP::LESS_THAN, 0.0f));
    EXPECT_TRUE(Compare(3, NumericComparisonOP::GREATER_THAN_OR_EQUAL, 3));
    EXPECT_TRUE(Compare(Value(), ObjectComparisonOP::EQUAL, Value()));
    EXPECT_TRUE(Compare(Value(), ObjectComparisonOP::NOT_EQUAL, "x"));
    EXPECT_TRUE(Compare(true, ObjectComparisonOP::NOT_EQUAL, false));
}

TEST(FormulaHelper, NamesOperators) {
    EXPECT_EQ(FormulaHelper::ToString(NumericComparisonOP::LESS_THAN_OR_EQUAL), "小于或等于");
    EXPECT_EQ(FormulaHelper::ToString(NumericOP::MOD), "%");
    EXPECT_EQ(FormulaHelper::ToString(NumericOP(5)), " nop ");
    try {
        // An unknown operator has a name, " nop ", but calculating with one throws.
        Calculate(1, NumericOP(7), 1);
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(), "NumericOP未识别的操作数: 7");
    }
}

}  // namespace
}  // namespace Varnis
