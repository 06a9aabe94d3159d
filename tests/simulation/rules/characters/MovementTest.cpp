/*
 * Checks how characters move over the ground, slopes, steps, a moving platform and thin walls. The
 * parameter of the suite sets the ticks per second of the course, so loops that stand for a time
 * are counted in Course.Ticks and expected distances are the same for both rates. Course.Obstacles
 * is a function that a test can set to move things as the course ticks. After each test the
 * fixture demands that nothing was logged.
 */
#include <gtest/gtest.h>

#include "tests/simulation/rules/characters/TestCourse.h"

namespace Simulation::Testing {
namespace {

// All tests run with 30 and with 60 ticks a second.
struct MovementTest : testing::TestWithParam<int> {
    TestCourse Course{GetParam()};

    void TearDown() override { EXPECT_EQ(Course.Lines, std::vector<std::string>()); }
};
INSTANTIATE_TEST_SUITE_P(Ticks, MovementTest, testing::Values(30, 60), testing::PrintToStringParamName());

TEST_P(MovementTest, WhoeverIsLeftAloneComesToRest) {
    std::vector<EntityRef> all;
    for (const FixedVector3& place : {
             At(0, 0.5f, 0),                         // flat ground
             At(-20, 1, 8),                          // a gentle slope
             At(-29, 3, 10),                         // the steepest slope on which one can walk
             At(-12, 3, 9),                          // too steep: the character slides down
             At(8.7f, 0, 19.2f),                     // pressed into a corner
             At(-5, 0, -5),                          // two characters at the same place
             At(-4.7f, 0, -5), At(20, 0.3f, 11.5f),  // on the edge of a step
         })
        all.push_back(Course.Add(place));
    // Time to fall, slide and be pushed apart before the resting places are noted.
    Course.Run(3);
    std::vector<Lockstep::Transform3D> before;
    for (const EntityRef entity : all) before.push_back(Course.TransformOf(entity));
    for (int i = 0; i < 60; ++i) {
        Course.Tick();
        for (std::size_t k = 0; k < all.size(); ++k) {
            // Compared exactly, without a tolerance: even the smallest creep or tremble on a slope
            // or in a corner fails.
            EXPECT_EQ(Course.TransformOf(all[k]), before[k]) << k << " at " << i;
            EXPECT_TRUE(Course.Is(all[k], RoleRules::IsGrounded)) << k;
        }
    }
}

TEST_P(MovementTest, APlatformCarriesWhoeverStandsOnIt) {
    EntityRef ferry;
    for (const auto [entity, item] : Course->Walk<ItemMove>()) ferry = entity;
    const EntityRef hero = Course.Add(At(11, 0.5f, -9));
    // The character drops onto the deck first. Its offset from the deck is then fixed for the rest
    // of the ride.
    Course.Run(1);
    Lockstep::Transform3D& deck = Course.TransformOf(ferry);
    const FixedVector3 place = Course.PositionOf(hero) - deck.Position;
    // The way for one tick at 3 a second: 0.1 at 30 ticks and 0.05 at 60.
    Fixed speed = Fixed(3) / Course.Ticks;
    // Holds speed by reference, so the change of sign in the loop turns the ferry round after one
    // second without setting the function again.
    Course.Obstacles = [&] { deck.Position += FixedVector3(-speed, speed / 8, speed / 3); };
    for (int i = 0; i < 3 * Course.Ticks; ++i) {
        if (i == Course.Ticks) speed = -speed;
        Course.Tick();
        ASSERT_EQ(Course.PositionOf(hero) - deck.Position, place) << i;
    }

    // Half a turn in two seconds takes the character to the other side, and also turns it.
    Course.Obstacles = [&] {
        deck.Rotation =
            (Lockstep::FixedQuaternion::AngleAxis(Fixed(90) / Course.Ticks, FixedVector3::Up) * deck.Rotation)
                .Normalized();
    };
    Course.Run(2);
    const FixedVector3 other = Course.PositionOf(hero) - deck.Position;
    // Half a turn about the upright axis negates both X and Z of the offset. The character faced
    // along +Z before, so its forward Z becomes -1.
    EXPECT_NEAR(other.X.ToFloat(), -place.X.ToFloat(), 0.05);
    EXPECT_NEAR(other.Z.ToFloat(), -place.Z.ToFloat(), 0.05);
    EXPECT_NEAR(Course.TransformOf(hero).Forward().Z.ToFloat(), -1, 0.01);
}

TEST_P(MovementTest, ClimbsWhatIsNotTooSteep) {
    struct Case {
        const char* What;
        FixedVector3 Start;
        float MinHeight;
        float MaxHeight;
    };
    // Each case walks forward for 1.7 seconds and is judged by the height reached. Where it must
    // not get up, the bounds lie closely around 0, so sinking into the ground fails as well.
    for (const Case& test : {
             Case{"20 degrees", At(-20, 0, 4), 1.5f, 5},
             Case{"40 degrees", At(-29, 0, 5), 1.5f, 9},
             Case{"55 degrees", At(-12, 0, 6), -0.5f, 0.5f},
             Case{"low steps", At(20, 0, 8), 0.45f, 0.55f},
             Case{"a step that has to be jumped", At(28, 0, 6), -0.1f, 0.1f},
             Case{"a wall", At(0, 0, 18), -0.1f, 0.1f},
         }) {
        const EntityRef hero = Course.Add(test.Start, 0);
        Course.Steer(0, 0, 1);
        Course.Run(1.7);
        EXPECT_GT(Course.Y(hero), test.MinHeight) << test.What;
        EXPECT_LT(Course.Y(hero), test.MaxHeight) << test.What;
        // The next case adds its character as player 0 again.
        Course->Destroy(hero);
    }
}

TEST_P(MovementTest, RunsJumpsAndRushes) {
    const EntityRef hero = Course.Add({}, 0);
    Course.Steer(0, 0, 1);
    Course.Run(1);
    // Less than the 6 that the full speed would give in a second, since it first has to gain
    // speed.
    EXPECT_NEAR(Course.Z(hero), 5.4, 0.3);
    Course.Steer(0, 0, 1, true);
    float highest = 0;
    // Half a second is long enough to pass the highest point but too short to land, as the check
    // for the ground below confirms.
    for (int i = 0; i < Course.Ticks / 2; ++i) {
        Course.Tick();
        highest = std::max(highest, Course.Y(hero));
    }
    EXPECT_NEAR(highest, 1.95, 0.15) << "the same at any number of ticks";
    EXPECT_FALSE(Course.Is(hero, RoleRules::IsGrounded));

    // In the air, the button starts a rush.
    const float before = Course.Z(hero);
    Course.Steer(0, 0, 1, true);
    Course.Tick();
    EXPECT_EQ(Course.Raised<EventPlayerRush>(), 1);
    EXPECT_TRUE(Course.Is(hero, RoleRules::IsRushed));
    Course.Run(0.4);
    // Walking covers 2.4 in 0.4 seconds, so 2.6 cannot be reached without the rush.
    EXPECT_GT(Course.Z(hero), before + 2.6);
    Course.Run(0.8);
    EXPECT_FALSE(Course.Is(hero, RoleRules::IsRushed)) << "some time after the landing";
    Course.Steer(0, 0, 0);
    Course.Run(1);
    const FixedVector3 place = Course.PositionOf(hero);
    Course.Run(0.5);
    EXPECT_EQ(Course.PositionOf(hero), place);
}

TEST_P(MovementTest, NothingPressesItThroughThinWallsAndFloors) {
    // Falls at the highest possible speed onto a floor of 10 centimetres.
    const EntityRef falling = Course.Add(At(22, 60, -22));
    Course.Run(4.5);
    EXPECT_NEAR(Course.Y(falling), 10.05, 0.01);

    // Is pushed as hard as a bounce pad can, and rushes as well, against a wall of 10 centimetres.
    const EntityRef pushed = Course.Add(At(20, 10.1f, -15), 0);
    Course.Run(0.3);
    Course.Steer(0, 0, 1, true);
    for (int i = 0; i < 2 * Course.Ticks; ++i) {
        // The second press comes after 0.2 seconds, which is tick 6 or 12, while the character is
        // still in the air from the first. It therefore starts the rush.
        if (i == Course.Ticks / 5) Course.Steer(0, 0, 1, true);
        RoleRules::AddForce(*Course, Course.RoleOf(pushed), {0, 0, 600}, {});
        Course.Tick();
        // Checked on each tick, so a character that slips through and comes back is noticed too.
        ASSERT_LT(Course.Z(pushed), -14) << i;
    }
}

TEST_P(MovementTest, ADiveBesideAnEdgeGoesOn) {
    // Falls past the edge of the floor, and dives towards it at the last moment. It is nearer to the level of
    // the floor than its radius, but does not touch the edge.
    const EntityRef hero = Course.Add(At(20, 10.03f, -26.2f), 0);
    Role& role = Course.RoleOf(hero);
    // The flag and both velocities are set by hand, because steering could not produce this exact
    // moment. In the first tick it would go 0.67 down and 0.4 forward at 30 ticks a second, and
    // half of that at 60.
    RoleRules::Set(role, RoleRules::IsRushed, true);
    role.rushData._velocity = {0, 0, 12};
    Course->Get<MKcc>(hero).Velocity = {0, -20, 12};
    Course.Run(1);
    EXPECT_TRUE(Course.Is(hero, RoleRules::IsGrounded)) << Course.Y(hero) << ' ' << Course.Z(hero);
}

TEST_P(MovementTest, ACrowdStaysOnItsSideOfTheWall) {
    std::vector<EntityRef> all;
    for (int i = 0; i < 32; ++i) {
        // Rows of six, one apart: i = 31 stands at x = 5, z = 18. Those with x = 9 start on the
        // limit checked below, so the first tick already has to move them inwards.
        all.push_back(Course.Add(At(static_cast<float>(4 + i % 6), 0, static_cast<float>(13 + i / 6)), i));
        // Diagonally into the corner, with every third player jumping, so that the crowd presses
        // from above as well.
        Course.Steer(i, 0.7f, 0.7f, i % 3 == 0);
    }
    for (int i = 0; i < 3 * Course.Ticks; ++i) {
        Course.Tick();
        for (const EntityRef entity : all) {
            ASSERT_LT(Course.Z(entity), 19.5) << i;
            ASSERT_LT(Course.X(entity), 9) << i;
            ASSERT_GT(Course.Y(entity), -0.4) << i;
        }
    }
}

TEST_P(MovementTest, NoInputDoesHarm) {
    const EntityRef hero = Course.Add({}, 0);
    // Raw values, to reach the ends of the range. INT64_MIN has no positive counterpart, so
    // negating it overflows, while INT64_MIN + 1 is the lowest value that can be negated.
    const std::int64_t numbers[] = {
        0, 1, -1, 65536, INT64_MAX, INT64_MIN, INT64_MIN + 1, std::int64_t{1} << 40};
    int turn = 0;
    for (const std::int64_t x : numbers)
        for (const std::int64_t z : numbers)
            for (const std::int64_t yaw : numbers) {
                // Writes the input directly, past Steer, so the raw numbers arrive unchanged. The
                // 8 numbers in three places give 512 combinations, one tick each.
                Input& input = Course.Inputs[0];
                input.Direction = {Fixed::FromRaw(x), Fixed::FromRaw(z)};
                input.CameraYaw = Fixed::FromRaw(yaw);
                // Counts turn up, so it has to come before the line for Rush. Both buttons are
                // down together on each 35th turn.
                input.Jump = ++turn % 7 == 0;
                input.Rush = turn % 5 == 0;
                const FixedVector3 before = Course.PositionOf(hero);
                Course.Tick();
                ASSERT_LT(FixedVector3::Distance(before, Course.PositionOf(hero)), 1)
                    << x << ' ' << z << ' ' << yaw;
                if (!Course.Is(hero, RoleRules::IsDied)) continue;
                // Brings a character that has died back to the middle. This comes after the
                // distance check, so the jump in position is not measured.
                Course.PositionOf(hero) = {};
            }
}

}  // namespace
}  // namespace Simulation::Testing
