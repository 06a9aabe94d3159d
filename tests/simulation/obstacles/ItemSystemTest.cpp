#include <gtest/gtest.h>

#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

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

TEST(ItemSystem, ArmsByTheRightContactAndOnlyOnce) {
    ObstacleCourse course("Icicle");
    using enum ItemColliderType;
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
    course->Add(course->Create(), ItemIceBall{});
    course.Tick();
    course->Systems().Find<ItemSystem>()->EndRound(*course);
    EXPECT_EQ(course->EntityCount(), others);
    EXPECT_EQ(course.Raised<EventItemDestroyEvent>(), 0);
    course.Run(10);
    EXPECT_EQ(course->EntityCount(), others);
}

}  // namespace
}  // namespace Simulation::Testing
