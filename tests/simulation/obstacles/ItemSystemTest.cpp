/*
 * Checks what the item system does for all obstacles alike: destroying items after a delay,
 * reporting missing data, and clearing and rebuilding a course between rounds. Destruction rests
 * on the destroy data of ItemColliderCtrl: a contact sets targetTime once, and the item goes when
 * the game time reaches it. The tests do this by real characters as well as by contacts made by
 * hand. The round tests compare entities, heights and heap size before and after.
 */
#include <filesystem>
#include <gtest/gtest.h>

#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

// The ice carries characters that are fast enough.
TEST(ItemSystem, ThinIceBreaksUnderWhoeverLingers) {
    ObstacleCourse course("ThinIce");
    // The second argument of Add is the player that Steer refers to below.
    const EntityRef idler = course.Add({0, 0, -4}, 0), runner = course.Add({1, 0, -4}, 1);
    course.Run(1);
    EXPECT_EQ(course.Raised<EventItemDestroyEvent>(), 0);
    course.Steer(0, 0, 1);
    course.Steer(1, 0, 1);
    // Both run for 0.7 seconds, then just the idler stops. Two floes break in the next two
    // seconds, but the runner has left them by then.
    course.Run(0.7);
    course.Steer(0, 0, 0);
    EXPECT_EQ(course.RunAndCount<EventItemDestroyEvent>(2), 2);
    EXPECT_TRUE(course.Is(idler, RoleRules::IsDied));
    EXPECT_GT(course.Z(runner), 4);
    EXPECT_FALSE(course.Is(runner, RoleRules::IsDied));
}

TEST(ItemSystem, DestroysWhatCameDuringTheRound) {
    ObstacleCourse course("ThinIce");
    ItemColliderCtrl item{};
    // A targetTime of 0 means that nothing has touched the item yet, so the smallest value above
    // it is used: armed, and due at the first tick.
    item.destroy = {.state = true, .delay = 0, .targetTime = Fixed::FromRaw(1)};
    const EntityRef entity = course->Create();
    course->Add(entity, item);
    course.Tick();
    EXPECT_FALSE(course->Exists(entity));
    EXPECT_EQ(course.Raised<EventItemDestroyEvent>(), 1);
}

TEST(ItemSystem, TellsOnceWhatIsMissing) {
    TestCourse course;
    // Each item is added with default values, so the lists and parts that it needs are missing.
    const auto add = [&](const auto& item) { course->Add(course->Create(), item); };
    add(ItemDropBoard{});
    add(ItemDropBoardControl{});
    add(ItemMatchControl{});
    add(ItemSentroDoorCtrl{});
    add(ItemIceBallControl{});
    course->InitializeSystems();
    course.Run(1);
    // The order counts, as line i is compared with part i. It is the order in which the lines are
    // reported, which is not that in which the items were added. Five items give seven lines, and
    // none is repeated during the second that is run.
    const std::string parts[] = {"no initPos", "its balls",    "no cells", "no randomFruitCount",
                                 "no Body3D",  "no first row", "no doors"};
    ASSERT_EQ(course.Lines.size(), std::size(parts));
    for (std::size_t i = 0; i < std::size(parts); ++i)
        EXPECT_NE(course.Lines[i].find(parts[i]), std::string::npos) << course.Lines[i];
}

TEST(ItemSystem, BeginsEachRoundAnew) {
    // Goes through all maps in the folder, so a new obstacle map is tested without being named
    // here.
    for (const auto& file : std::filesystem::directory_iterator("data/battle/Map/Obstacles")) {
        if (file.path().extension() != ".map") continue;
        SCOPED_TRACE(file.path().stem());
        ObstacleCourse course(file.path().stem());
        const int count = course->EntityCount();
        // Heights are compared by position in the list, so a new round must also create its
        // entities in the same order as the first.
        const auto heights = [&] {
            std::vector<Fixed> found;
            for (const auto [entity, transform] : course->Walk<Lockstep::Transform3D>())
                found.push_back(transform->Position.Y);
            return found;
        };
        const std::vector<Fixed> before = heights();
        course.Run(1);
        course.EndRound();
        EXPECT_EQ(course->EntityCount(), 1) << "the match itself";
        course.BeginRound();
        EXPECT_EQ(course->EntityCount(), count);
        const std::vector<Fixed> after = heights();
        ASSERT_EQ(after.size(), before.size());
        // Obstacles that can fall may have begun to do so.
        for (std::size_t i = 0; i < after.size(); ++i)
            EXPECT_NEAR(after[i].ToFloat(), before[i].ToFloat(), 0.03);
        // Ending and beginning once more without any ticks between must give the same heap. A list
        // that was not freed with its round would make it larger.
        const std::size_t size = course->Heap().Bytes().size();
        course.EndRound();
        course.BeginRound();
        EXPECT_EQ(course->Heap().Bytes().size(), size) << "all lists of a round go with it";
        EXPECT_EQ(course.Lines, std::vector<std::string>());
    }
}

TEST(ItemSystem, DestroysWhatWasTouchedAfterItsDelay) {
    ObstacleCourse course("ThinIce");
    const EntityRef floe = course.Find("Near floe");
    course.Add({0, 1, 0});
    Fixed touched;
    // Waits for the character, who starts at height 1, to land on the floe. The limit of 90 ticks
    // ends the loop if no contact arms it.
    for (int i = 0; i < 90 && touched == 0; ++i) {
        course.Tick();
        touched = course->Get<ItemColliderCtrl>(floe).destroy.targetTime;
    }
    EXPECT_GT(touched, 1);
    // The floe must last through all ticks before targetTime and be gone after the one that
    // reaches it, neither sooner nor later.
    while (course->Global().gameTime < touched) {
        EXPECT_TRUE(course->Exists(floe));
        course.Tick();
    }
    EXPECT_FALSE(course->Exists(floe));
    EXPECT_EQ(course.Raised<EventItemDestroyEvent>(), 1);
}

TEST(ItemSystem, ArmsByTheRightContactAndOnlyOnce) {
    ObstacleCourse course("ThinIce");
    using enum ItemColliderType;
    // Enter is armed by the first contact but not by a lasting one, Collider the other way round,
    // and an item whose state is off by neither.
    const struct {
        ItemColliderType Type;
        bool IsOn, EnterArms, StayArms;
    } cases[] = {{Enter, true, true, false}, {Collider, true, false, true}, {Enter, false, false, false}};
    for (const auto& [type, isOn, enterArms, stayArms] : cases) {
        const EntityRef entity = course->Create();
        const ItemColliderCtrl& item = course->Add(entity, ItemColliderCtrl{.colliderType = type});
        course->Get<ItemColliderCtrl>(entity).destroy = {.state = isOn, .delay = 2};
        const Lockstep::Collision3D contact{.Entity = entity, .StaticCollider = 0};
        course->BuiltIn().OnCollisionEnter3D(contact);
        EXPECT_EQ(item.destroy.targetTime != 0, enterArms);
        course->BuiltIn().OnCollision3D(contact);
        EXPECT_EQ(item.destroy.targetTime != 0, enterArms || stayArms);
        // After a tick the clock is later, so arming again would give a later targetTime. Both
        // contacts are repeated to show that the first time stays.
        const Fixed armed = item.destroy.targetTime;
        course.Tick();
        course->BuiltIn().OnCollisionEnter3D(contact);
        course->BuiltIn().OnCollision3D(contact);
        EXPECT_EQ(item.destroy.targetTime, armed);
    }
}

TEST(ItemSystem, ClearsTheCourseAfterARound) {
    ObstacleCourse course("Boulders");
    course.Run(6);
    const int stones = course->Count<ItemPhysialMove>(), others = course->EntityCount() - stones;
    EXPECT_GT(stones, 0);
    // The ball is added after others was counted, so the check below holds only if EndRound
    // removes it along with the boulders.
    course->Add(course->Create(), ItemIceBall{});
    course.Tick();
    // Calls the system alone. EndRound of the course would remove the map's entities as well, down
    // to the match itself.
    course->Systems().Find<ItemSystem>()->EndRound(*course);
    EXPECT_EQ(course->EntityCount(), others);
    // Clearing up is not destruction in play, so no destroy event may be raised for it. No new
    // boulders may come afterwards either.
    EXPECT_EQ(course.Raised<EventItemDestroyEvent>(), 0);
    course.Run(10);
    EXPECT_EQ(course->EntityCount(), others);
}

}  // namespace
}  // namespace Simulation::Testing
