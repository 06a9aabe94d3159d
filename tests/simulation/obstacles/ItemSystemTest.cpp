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

}  // namespace
}  // namespace Simulation::Testing
