#include <filesystem>
#include <gtest/gtest.h>

#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

// It carries whoever hurries.
TEST(ItemSystem, ThinIceBreaksUnderWhoeverLingers) {
    ObstacleCourse course("ThinIce");
    const EntityRef idler = course.Add({0, 0, -4}, 0), runner = course.Add({1, 0, -4}, 1);
    course.Run(1);
    EXPECT_EQ(course.Raised<EventItemDestroyEvent>(), 0);
    course.Steer(0, 0, 1);
    course.Steer(1, 0, 1);
    course.Run(0.7);
    course.Steer(0, 0, 0);
    int destroyed = 0;
    for (int i = 0; i < 2 * course.Ticks; ++i) {
        course.Tick();
        destroyed += course.Raised<EventItemDestroyEvent>();
    }
    EXPECT_EQ(destroyed, 2);
    EXPECT_TRUE(course.Is(idler, RoleRules::IsDied));
    EXPECT_GT(course.Z(runner), 4);
    EXPECT_FALSE(course.Is(runner, RoleRules::IsDied));
}

TEST(ItemSystem, DestroysWhatCameDuringTheRound) {
    ObstacleCourse course("Icicle");
    ItemColliderCtrl item{};
    item.destroy = {.state = true, .delay = 0, .targetTime = Fixed::FromRaw(1)};
    const EntityRef entity = course->Create();
    course->Add(entity, item);
    course.Tick();
    EXPECT_FALSE(course->Exists(entity));
    EXPECT_EQ(course.Raised<EventItemDestroyEvent>(), 1);
}

TEST(ItemSystem, TellsOnceWhatIsMissing) {
    TestCourse course;
    const auto add = [&](const auto& item) { course->Add(course->Create(), item); };
    add(ItemDropBoard{});
    add(ItemDropBoardControl{});
    add(ItemMatchControl{});
    add(ItemSentroDoorCtrl{});
    add(ItemIceBallControl{});
    course->InitializeSystems();
    course.Run(1);
    const std::string parts[] = {"no initPos", "its balls",    "no cells", "no randomFruitCount",
                                 "no Body3D",  "no first row", "no doors"};
    ASSERT_EQ(course.Lines.size(), std::size(parts));
    for (std::size_t i = 0; i < std::size(parts); ++i)
        EXPECT_NE(course.Lines[i].find(parts[i]), std::string::npos) << course.Lines[i];
}

TEST(ItemSystem, BeginsEachRoundAnew) {
    for (const auto& file : std::filesystem::directory_iterator("data/battle/Map/Obstacles")) {
        if (file.path().extension() != ".map") continue;
        SCOPED_TRACE(file.path().stem());
        ObstacleCourse course(file.path().stem());
        const int count = course->EntityCount();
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
        EXPECT_EQ(heights(), before);
        EXPECT_EQ(course.Lines, std::vector<std::string>());
    }
}

TEST(ItemSystem, DestroysWhatWasTouchedAfterItsDelay) {
    ObstacleCourse course("Icicle");
    const EntityRef icicle = course.Find("Icicle");
    Fixed touched;
    for (int i = 0; i < 90 && touched == 0; ++i) {
        course.Tick();
        touched = course->Get<ItemColliderCtrl>(icicle).destroy.targetTime;
    }
    EXPECT_GT(touched, 2);
    while (course->Global().gameTime < touched) {
        EXPECT_TRUE(course->Exists(icicle));
        course.Tick();
    }
    EXPECT_FALSE(course->Exists(icicle));
    EXPECT_EQ(course.Raised<EventItemDestroyEvent>(), 1);
}

}  // namespace
}  // namespace Simulation::Testing
