#include "base/geometry/numbers/Numbers.h"

namespace Varnis {

TEST(Numbers, DivideWithoutTraps) {
    constexpr int smallest = std::numeric_limits<int>::min();
    const struct {
        int Dividend, Divisor, Quotient, Rest;
    } cases[] = {
        {7, 2, 3, 1}, {-7, 2, -3, -1}, {7, 0, 0, 7}, {smallest, -1, smallest, 0}, {smallest, 0, 0, smallest},
    };
    for (const auto& [dividend, divisor, quotient, rest] : cases) {
        EXPECT_EQ(Divide(dividend, divisor), quotient) << dividend << " / " << divisor;
        EXPECT_EQ(Remainder(dividend, divisor), rest) << dividend << " / " << divisor;
    }
}

}  // namespace Varnis
