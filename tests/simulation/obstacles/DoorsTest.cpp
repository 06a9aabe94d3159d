/*
 * Covers gates with several doors of which only some are real, from the first push to bots that
 * look for the way. Setting up the gate decides which doors are true; a true one gets a time at
 * which it is destroyed once somebody runs into it. The tests read this state from the doors in
 * the frame and count destroy events tick by tick.
 */
#include <gtest/gtest.h>

#include "simulation/model/Bots.schema.h"
#include "simulation/obstacles/fields/Doors.h"
#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

TEST(Doors, OneOpensAndTheOthersHold) {
    ObstacleCourse course("Doors");
    course.Run(1);
    // Two characters run at each door, the second one half a second later.
    std::vector<EntityRef> runners;
    for (const int z : {-4, -7})
        for (const int x : {-3, 0, 3}) {
            // The number of runners so far is also the index of the next player, so the steering
            // is set for the one added right after it.
            course.Steer(static_cast<int>(runners.size()), 0, 1);
            runners.push_back(course.Add({x, 0, z}, static_cast<int>(runners.size())));
        }
    Fixed end;
    int destroyed = 0;
    for (int i = 0; i < 3 * course.Ticks; ++i) {
        course.Tick();
        destroyed += course.Raised<EventItemDestroyEvent>();
        for (const auto [entity, door] : course->Walk<ItemSentroDoor>()) {
            // Zero means that nobody has pushed this door yet.
            if (door->destroyTimePoint == 0) continue;
            EXPECT_TRUE(door->isTrueDoor);
            if (end == 0) end = door->destroyTimePoint;
            EXPECT_EQ(door->destroyTimePoint, end) << "the second one changes nothing";
        }
        // Nothing is destroyed until the time is over. Then the door and its two leaves go in the
        // same tick, which makes 3.
        EXPECT_EQ(destroyed, end != 0 && course->Global().gameTime > end ? 3 : 0) << "with its two leaves";
    }
    EXPECT_EQ(destroyed, 3);
    int passed = 0;
    for (const EntityRef runner : runners) passed += course.Z(runner) > 1;
    // Two characters run at each door, so only the pair at the true one gets through.
    EXPECT_EQ(passed, 2);
    EXPECT_EQ(course.Lines, std::vector<std::string>());
}

TEST(Doors, AreDealtAmongThoseThatExist) {
    ObstacleCourse course("Doors");
    const auto [gate, control] = *course->Walk<ItemSentroDoorCtrl>().begin();
    const EntityRef piece = course.Find("LeftLeaf1");
    const auto deal = [&](int count) {
        control->trueCount = count;
        // Init deals the doors anew from trueCount, so the same gate can be tried with several
        // counts.
        ItemRules::Init(*course, *control, gate);
        int doors = 0;
        for (const auto [entity, door] : course->Walk<ItemSentroDoor>()) doors += door->isTrueDoor ? 1 : 0;
        return doors;
    };
    EXPECT_EQ(deal(0), 0);
    // A leaf of a wrong door throws characters back.
    EXPECT_EQ(course->Get<bounce>(piece).powBase, 600);
    EXPECT_EQ(deal(2), 2);
    // More true doors than there are simply makes all three true, and their leaves can then be
    // moved.
    EXPECT_EQ(deal(5), 3);
    EXPECT_FALSE(course->Get<Lockstep::Body3D>(piece).IsKinematic);
    course->Destroy(piece);
    course->Destroy(course.Find("RightDoor"));
    EXPECT_EQ(course.Lines, std::vector<std::string>());
    // One of the three doors is gone, so asking for 3 gives 2.
    EXPECT_EQ(deal(3), 2);
    course->Destroy(gate);
    course.Run(1);
    EXPECT_EQ(course.Lines.size(), 2u) << "the piece and the door";
}

TEST(Doors, BotsFindTheRightOneWhereSomebodyClimbedOverAWrongOne) {
    ObstacleCourse course("PierMarket", 30, "PierMarket");
    const auto find = [&](const std::string& name) { return course.Find("First stalls." + name); };
    const std::string wrong = course->Get<ItemSentroDoor>(find("LeftDoor")).isTrueDoor ? "Right" : "Left";
    // The path behind the wrong door is marked as if somebody had already got there, which could
    // lure the bots to it.
    course->Get<BotPaths>(find("Behind" + wrong)).IsPathTrigger = true;
    std::vector<EntityRef> bots;
    for (int i = 0; i < 3; ++i) {
        // The bots start side by side, at -1, 0 and 1 from the entrance, and 2 before it.
        bots.push_back(course.Add(course.PositionOf(find("In")) + FixedVector3(i - 1, -1, -2)));
        course->Add<Bot>(bots.back()).NextPos = course.PositionOf(find("In"));
        course->Get<Bot>(bots.back()).NeedMove = true;
    }
    course.Run(30);
    for (const EntityRef bot : bots) EXPECT_GT(course.Z(bot), course.Z(find("Through")));
}

}  // namespace
}  // namespace Simulation::Testing
