/*
 * Checks single steps of movement: towards a target, around a point, along a turning direction,
 * and with changing speed, as well as flight times. Speeds are per second and times in
 * milliseconds, so a speed of 20 during 100 ms moves by 2. Points and speeds are changed in place,
 * and the move functions return whether the target was reached.
 */
#include <cmath>

#include "base/geometry/MotionHelper.h"
#include "base/geometry/VectorHelper.h"

namespace Varnis::Geometry {

// MoveTo compares X and Y with the distance separately and strictly. The target (0.9, 0.9) is
// about 1.27 away, yet a distance of 1 arrives, while (1, 0) is reached exactly but not reported
// as an arrival.
TEST(VectorHelper, MovesTowardsATarget) {
    // End is where the move ends, and Arrives whether that is the target.
    const struct {
        Vector2 Target;
        float Distance;
        Vector2 End;
        bool Arrives;
    } cases[] = {
        {{0.9f, 0.9f}, 1, {0.9f, 0.9f}, true},
        {{1, 0}, 1, {1, 0}, false},
        {{0, 5}, 2, {0, 2}, false},
    };
    for (const auto& [target, distance, end, arrives] : cases) {
        Vector2 point;
        EXPECT_EQ(VectorHelper::MoveTo(point, target.X, target.Y, distance), arrives);
        EXPECT_NEAR(Vector2::Distance(point, end), 0, 1e-6);
    }
    Vector2 point;
    // The last argument turns the direction of the move, here from along X to along Y.
    VectorHelper::MoveTo(point, 5, 0, 2, CMath::PI_DIV_2);
    EXPECT_NEAR(Vector2::Distance(point, {0, 2}), 0, 1e-6);

    Vector3 current;
    EXPECT_FALSE(VectorHelper::MoveTo3D(current, {3, 4, 0}, 2));
    EXPECT_NEAR(Vector3::Distance(current, {1.2f, 1.6f, 0}), 0, 1e-6);
    // Unlike in MoveTo, a distance that just suffices counts as arriving.
    EXPECT_TRUE(VectorHelper::MoveTo3D(current, current + Vector3(0, 0, 5), 5));

    point = {0, 7};
    EXPECT_FALSE(VectorHelper::MoveToX(point, -5, 2));
    // Only 1 is left to go, so the step of 2 is cut short at the target.
    EXPECT_TRUE(VectorHelper::MoveToY(point, 6, 2));
    EXPECT_EQ(point, Vector2(-2, 6));
}

TEST(VectorHelper, TurnsAndLengthens) {
    Vector2 point(1, 0);
    VectorHelper::Rotate(point, CMath::PI_DIV_2);
    EXPECT_NEAR(Vector2::Distance(point, {0, 1}), 0, 1e-6);
    point = {2, 1};
    VectorHelper::Rotate(point, Vector2(1, 1), CMath::PI_DIV_2);
    EXPECT_NEAR(Vector2::Distance(point, {1, 2}), 0, 1e-6);
    EXPECT_NEAR(Vector2::Distance(VectorHelper::VectorAdd({3, 4}, 5), {6, 8}), 0, 1e-5);
    // A zero vector has no direction to lengthen, so it grows along X.
    EXPECT_EQ(VectorHelper::VectorAdd(Vector2::Zero, 5), Vector2(5, 0));
}

// Sine and cosine are multiplied as doubles. Rounding them to floats first would change the last bit.
TEST(VectorHelper, RoundsAPolarMoveOnce) {
    for (int i = 1; i < 100; ++i) {
        const auto angle = static_cast<float>(i);
        Vector2 point;
        VectorHelper::MovePolar(point, angle, 0.7f);
        EXPECT_EQ(point.X, static_cast<float>(std::cos(static_cast<double>(angle)) * 0.7f));
    }
}

// At 100 ms a speed of 0.5 turns by 0.05. From 0.1 to 6.2 the shorter way leads down through zero,
// hence 0.05, and the opposite case goes up to 6.25. A speed of 0 or NaN turns to the target at
// once.
TEST(MotionHelper, TurnsTheShorterWay) {
    const struct {
        float Target, Facing, Speed, Result;
    } cases[] = {
        {6.2f, 0.1f, 0.5f, 0.05f},
        {0.1f, 6.2f, 0.5f, 6.25f},
        {2, 1, 5, 1.5f},
        {1, 2, 5, 1.5f},
        {2, 1, 10, 2},
        {2, 1, 0, 2},
        {2, 1, NAN, 2},
    };
    for (const auto& [target, facing, speed, result] : cases)
        EXPECT_FLOAT_EQ(MotionHelper::DirectionChange(target, facing, speed, 100), result)
            << target << ' ' << facing;

    Vector2 point;
    float direction = 0;
    // The direction is turned before the point moves. With the old direction the point would end
    // at (2, 0).
    MotionHelper::MoveToTargetTunning(point, direction, {0, 10}, 20, 100, 100);
    EXPECT_FLOAT_EQ(direction, CMath::PI_DIV_2);
    EXPECT_NEAR(Vector2::Distance(point, {0, 2}), 0, 1e-6);
}

TEST(MotionHelper, ChangesSpeed) {
    float speed = 10;
    MotionHelper::UpdateSpeed(100, speed, 5, 0.5f);
    EXPECT_FLOAT_EQ(speed, 11);
    speed = 10;
    // The same step would reach 11, so the upper limit decides.
    MotionHelper::UpdateSpeed(100, speed, 5, 0.5f, 0, 10.8f);
    EXPECT_FLOAT_EQ(speed, 10.8f);
    speed = INFINITY;
    // Zero times infinity is NaN, which must not replace the speed.
    MotionHelper::UpdateSpeed(0, speed, 5, 0);
    EXPECT_EQ(speed, INFINITY);
}

TEST(MotionHelper, FlyTime) {
    EXPECT_NEAR(MotionHelper::CalculateFlyTimeMS(5, 0, 0, 10, 100), 1050, 1);
    EXPECT_NEAR(MotionHelper::CalculateFlyTimeMS(0, 10, 0.5f, 10, 100), 500, 1);
    constexpr int forever = std::numeric_limits<int>::max();
    // What never arrives, or takes longer than an int can hold, gets the largest int.
    EXPECT_EQ(MotionHelper::CalculateFlyTimeMS(1, 0, 0, 0, 100), forever);
    EXPECT_EQ(MotionHelper::CalculateFlyTimeMS(1e30f, 0, 0, 10, 100), forever);
    EXPECT_EQ(MotionHelper::CalculateFlyTimeMS(NAN, 1, 0, 10, 100), 100);

    // The peak is reached at half of the time, and the height is back at zero at its end.
    EXPECT_FLOAT_EQ(MotionHelper::CalulateParabolicHeight(3, 1000, 500), 3);
    EXPECT_NEAR(MotionHelper::CalulateParabolicHeight(3, 1000, 1000), 0, 1e-6);
}

}  // namespace Varnis::Geometry
