/*
 * Checks helpers for grids, limits, angles and random points against fixed results, above all at
 * the edges: negative numbers, a step of zero, NaN, infinity and rounding. Most of the grid cases
 * share one table of whole numbers. Results of trigonometry get a tolerance, except where the
 * exact rounding is itself what the test holds fast.
 */
#include <cmath>

#include "base/geometry/CMath.h"

namespace Varnis::CMath {

TEST(CMath, NumbersOnGrids) {
    const struct {
        std::int64_t Result, Expected;
    } cases[] = {
        {CycNum(-1, 0, 5), 4},
        {CycNum(3, 4, 5), 2},
        {CycNum(-5, 5), 0},
        {CycNum(-7, 3, 0), -4},
        {CycDiv(-1, 4), -1},
        {CycDiv(-4, 4), -1},
        {CycDiv(3, 4), 0},
        {CycDiv(-3, 0), -1},
        {CycDiv(-0.5f, 0.25f), -2},
        {CycDiv(-0.6f, 0.25f), -3},
        {RoundMod(7, 2), 4},
        {RoundMod(-7, 2), -4},
        {RoundMod(std::int64_t(1) << 40, 3), 366503875926},
        {RoundMod(0.3f, 0.25f), 1},
        {RoundMod(1.3f, 0.25f), 6},
        {AlignTo(-7, 4), -4},
        {AlignTo(7, 0), 0},
        {AlignToCenter(9, 4), 10},
        {Sqrt(-4), 0},
        {Sqrt(99), 9},
        {Sqrt(100), 10},
        {Sqrt(4194303), 2047},
        {Sqrt(2000000000), 2047},
        {NextPOT(-3), 0},
        {NextPOT(0), 0},
        {NextPOT(1), 1},
        {NextPOT(5), 8},
        {NextPOT(std::int64_t(1) << 32), std::int64_t(1) << 32},
    };
    // The printed number counts single values, two to a row, so "case 6" is the fourth row.
    for (const auto& [result, expected] : cases)
        EXPECT_EQ(result, expected) << "case " << &result - &cases[0].Result;
    EXPECT_EQ(AlignTo(-7.5f, 2.0f), -6);
    EXPECT_EQ(AlignToCenter(7.5f, 2.0f), 7);
}

TEST(CMath, Limits) {
    EXPECT_EQ(Min(3, 1, 2), 1);
    EXPECT_EQ(Max(1.0f, 2.0f, 5.0f, 4.0f), 5);
    // NaN wins in whatever place it stands.
    EXPECT_TRUE(std::isnan(Min(1.0f, NAN, 2.0f)) && std::isnan(Max(NAN, 1.0f)));
    EXPECT_EQ(Clamp(5, 10, 0), 10) << "min counts more than max";

    int a = 7, b = 3;
    // The inputs are also the outputs, so both must be read before either is written. Otherwise 7
    // and 3 would end as 3 and 3.
    EXPECT_TRUE(MinMax(a, b, a, b));
    EXPECT_EQ(std::pair(a, b), std::pair(3, 7));

    // Ranges that only touch, here at 2, count as intersecting. The form with W takes a start and
    // a width.
    EXPECT_TRUE(IsIntersectW(0, 2, 2, 2) && IsIntersect(0, 2, 2, 4));
    EXPECT_FALSE(IsIntersectW(0, 2, 3, 2) || IsIntersect(5, 6, 2, 4));
}

TEST(CMath, AnglesWithinOneTurn) {
    // A full turn stays 360 and does not become 0.
    EXPECT_EQ(OpitimizeAngles(720), 360);
    EXPECT_EQ(OpitimizeAngles(-90), 270);
    EXPECT_EQ(OpitimizeRadians(-0.5f), PI_MUL_2 - 0.5f);
    // Below a thousand turns, one turn is subtracted after the other, with a rounding each time. Above, all
    // are removed at once.
    float turns = 6000;
    while (turns > PI_MUL_2) turns -= PI_MUL_2;
    EXPECT_EQ(OpitimizeRadians(6000), turns);
    EXPECT_EQ(OpitimizeRadians(1e30f), std::fmod(1e30f, PI_MUL_2));
    EXPECT_EQ(OpitimizeRadians(-1e30f), PI_MUL_2 - std::fmod(1e30f, PI_MUL_2));
    EXPECT_TRUE(std::isnan(OpitimizeRadians(INFINITY)));

    // -0.1 is the same angle as about 6.18, which lies after 6.
    EXPECT_TRUE(RadiansInRange(-0.1f, 6, 1));
    EXPECT_FALSE(RadiansInRange(0.1f, 6, 1)) << "a range ends at a whole turn";
    EXPECT_NEAR(GetMinRadians(0.1f, PI_MUL_2 - 0.1f), 0.2, 1e-6);
}

TEST(CMath, AnglesBetweenPoints) {
    // The result is in radians, whereas GetIncludedAngle below gives degrees.
    EXPECT_FLOAT_EQ(GetDegree(1, 1, 1, 3), PI_DIV_2);
    EXPECT_FLOAT_EQ(GetDegree(1, 1, 2, 1, 1, 2), PI_DIV_2);
    // Z is ignored. If the 9 counted, the angle would not be 90.
    EXPECT_FLOAT_EQ(GetIncludedAngle({1, 1, 9}, {3, 1, 0}, {1, 5, 0}), 90);
    EXPECT_NEAR(GetIncludedAngle({0, 0, 0}, -3, {-1, 0, 0}), 180 - To360(3), 1e-4);
    EXPECT_TRUE(std::isnan(GetIncludedAngle({1, 1, 0}, {1, 1, 0}, {2, 2, 0})));
    EXPECT_NEAR(GetVerticalLength({3, 5, 0}, {0, 0, 0}, {10, 0, 0}), 5, 1e-5);

    // Points on one line, for which the products round differently.
    for (int i = 1; i < 1000; ++i) {
        const Geometry::Vector3 direction(static_cast<float>(i) * 0.37f, static_cast<float>(i % 13) + 0.1f,
                                          0);
        // A cosine that rounds to just above 1 would make std::acos return NaN, and NaN fails this
        // check.
        EXPECT_NEAR(GetIncludedAngle({0, 0, 0}, direction, direction * 3), 0, 0.1);
        EXPECT_NEAR(GetVerticalLength(direction * 2, direction, direction * 5), 0, 0.5);
    }
}

TEST(CMath, RandomPoints) {
    struct Draws {
        std::vector<double> Numbers;
        double NextDouble() {
            const double next = Numbers.front();
            Numbers.erase(Numbers.begin());
            return next;
        }
    } draws{{0.25, 0.5, 0.5, 0.75}};
    float x = 0, y = 0;
    // Takes two draws: 0.25 of a turn points along Y, and 0.5 of the radius 4 gives the distance
    // 2.
    RandomPosInRound(draws, 10, 20, 4, x, y);
    EXPECT_NEAR(x, 10, 1e-5);
    EXPECT_NEAR(y, 22, 1e-5);
    Geometry::Vector3 point;
    // Takes one draw, half a turn, and stays on the circle at the full radius. Z is passed
    // through.
    RandomPosInCycle(draws, Geometry::Vector3(10, 20, 30), 4, point);
    EXPECT_NEAR(point.X, 6, 1e-5);
    EXPECT_NEAR(point.Y, 20, 1e-5);
    EXPECT_EQ(point.Z, 30);
    EXPECT_EQ(RandomRadians(draws), static_cast<float>(0.75 * PI_MUL_2));
}

}  // namespace Varnis::CMath
