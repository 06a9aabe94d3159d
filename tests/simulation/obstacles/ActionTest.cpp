#include <gtest/gtest.h>

#include "simulation/model/ActionScripts.schema.h"
#include "simulation/model/MatchFlow.schema.h"
#include "simulation/obstacles/actions/ActionSystem.h"
#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

using Lockstep::Collider3D;

// --- The maps ---

TEST(ActionScripts, ALiftTakesWhoeverCallsItToTheBalcony) {
    ObstacleCourse course("CalledLift");
    const EntityRef lift = course.Find("Lift");
    course.Run(1);
    EXPECT_EQ(course.Y(lift), 0);
    const EntityRef character = course.Add(At(0, 0.3, 0));
    course.Run(4);
    EXPECT_GT(course.Y(character), 2.8);
    course.Run(4);
    EXPECT_NEAR(course.Y(lift), 0, 0.05);
}

TEST(ActionScripts, ASweeperRestsWhileSomebodyStandsOnTheBrake) {
    ObstacleCourse course("Brake");
    Lockstep::FixedQuaternion& rotation = course.TransformOf(course.Find("Sweeper")).Rotation;
    const auto turns = [&] {
        const Lockstep::FixedQuaternion before = rotation;
        course.Tick();
        return rotation != before;
    };
    course.Run(0.7);
    EXPECT_TRUE(turns());
    const EntityRef character = course.Add(At(0, 0, -8));
    course.Run(0.2);
    for (int i = 0; i < 120; ++i) ASSERT_FALSE(turns()) << i;
    // The brake was held for the last time up to half a second ago.
    course.PositionOf(character).X = 5;
    course.Run(0.4);
    EXPECT_FALSE(turns());
    course.Run(0.7);
    EXPECT_TRUE(turns());
}

TEST(ActionScripts, ABridgeComesAndGoes) {
    ObstacleCourse course("BlinkingBridge");
    const EntityRef first = course.Add(At(0, 0, 0));
    course.Run(2.8);
    EXPECT_NEAR(course.Y(first), 0, 0.1);
    course.Run(0.8);
    EXPECT_LT(course.Y(first), -1);
    course.Run(1.1);
    const EntityRef second = course.Add(At(0, 0, 0));
    course.Run(2.5);
    EXPECT_NEAR(course.Y(second), 0, 0.1);
    course.Run(1);
    EXPECT_LT(course.Y(second), -1);
}

TEST(ActionScripts, WhoeverRunsIntoTheWedgeReleasesBothBoulders) {
    ObstacleCourse course("Boulders");
    const EntityRef left = course.Find("Left"), right = course.Find("Right"), wedge = course.Find("Wedge");
    course.Run(2);
    EXPECT_EQ(course.Z(left), -3);
    course.Add(At(0, 0, 3), 0);
    course.Steer(0, 0, -1);
    course.Run(1);
    EXPECT_FALSE(course->Exists(wedge));
    course.Run(3);
    EXPECT_GT(course.Z(left), 2);
    EXPECT_GT(course.Z(right), 2);
}

TEST(ActionScripts, TheDrawOpensOneGateOrTwo) {
    std::set<std::string> draws;
    for (int seed = 1; seed <= 40; ++seed) {
        ObstacleCourse course("Gates");
        course->Random() = Lockstep::FixedRandom::FromSeed(seed);
        const EntityRef gates[] = {course.Find("Left"), course.Find("Middle"), course.Find("Right")};
        const auto open = [&] {
            std::string names;
            for (int i = 0; i < 3; ++i)
                if (!course->Exists(gates[i])) names += "LMR"[i];
            return names;
        };
        course.Run(2.3);
        ASSERT_EQ(open(), "");
        course.Run(0.4);
        draws.insert(open());
    }
    EXPECT_EQ(draws, (std::set<std::string>{"L", "M", "R", "LM", "LR", "MR"}));
}

TEST(ActionScripts, ATiredPadThrowsOnlyOnce) {
    ObstacleCourse course("TiredPad");
    const EntityRef character = course.Add(At(0, 1, 0));
    const auto highest = [&](double seconds) {
        float height = course.Y(character);
        for (int i = 0; i < seconds * course.Ticks; ++i) {
            course.Tick();
            height = std::max(height, course.Y(character));
        }
        return height;
    };
    EXPECT_GT(highest(1), 1.5);
    course.Run(3);
    EXPECT_FALSE(course->Has<bounce>(course.Find("Pad")));
    course.PositionOf(character) = At(0, 1, 0);
    EXPECT_LT(highest(1), 1.2);
}

TEST(ActionScripts, TheFerryOfTheMeadowComesWhenSomebodyWaits) {
    ObstacleCourse course("Meadow", 30, "Meadow");
    const EntityRef ferry = course.Find("Ferry");
    const EntityRef character = course.Add(At(4, 0, 14), 0);
    course.Run(2);
    EXPECT_EQ(course.Z(ferry), 20);
    course.Steer(0, 0, 1);
    while (course.Z(character) < 16.5) course.Tick();
    course.Steer(0, 0, 1, true);
    while (course.Z(character) < 20) course.Tick();
    course.Steer(0, 0, 0);
    course.Run(2);
    EXPECT_GT(course.Z(character), 24);
    EXPECT_NEAR(course.Y(character), 0, 0.1);
    course.Run(6);
    EXPECT_NEAR(course.Z(ferry), 20, 0.05);
}

// --- Scripts of a line or two, on a map without others ---

// Counts how often a script of this kind runs.
class ActionTriggers : public testing::Test {
protected:
    EntityRef AddScript(const ActionTripType& start) {
        const EntityRef owner = Course->Create();
        Course->Add(owner, Collider3D{});
        ActionCtrlComponent script;
        script.tripType = start;
        script.type.Normal().actions = Course->Heap().AllocateList<ActionType>();
        ActionType step;
        step.Physic_Collider().isEnable = ActionBool::False;
        Course->Heap().Resolve(script.type.Normal().actions).Add(step);
        Course->Add(owner, script);
        ActionSystem().OnInit(*Course);
        return owner;
    }
    bool HasRun(EntityRef owner) {
        Collider3D& collider = Course->Get<Collider3D>(owner);
        return std::exchange(collider.IsDisabled, false);
    }
    ObstacleCourse Course{"Icicle"};
};

TEST_F(ActionTriggers, StartOnceAfterTheirDelay) {
    ActionTripType start;
    start.Game_Start().delay = Fixed::FromFloat(1.5);
    const EntityRef owner = AddScript(start);
    const Fixed begin = Course->Global().gameTime;
    std::vector<Fixed> times;
    for (int i = 0; i < 300; ++i) {
        Course.Tick();
        if (HasRun(owner)) times.push_back(Course->Global().gameTime - begin);
    }
    ASSERT_EQ(times.size(), 1u);
    EXPECT_GE(times[0], Fixed::FromFloat(1.5));
    EXPECT_LT(times[0] - Course->DeltaTime(), Fixed::FromFloat(1.5));
}

}  // namespace
}  // namespace Simulation::Testing
