#include <gtest/gtest.h>

#include "simulation/model/ActionScripts.schema.h"
#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

TEST(ActionScripts, LiftTakesWhoeverCallsItToTheBalcony) {
    ObstacleCourse course("CalledLift");
    course.Run(1);
    const EntityRef lift = course.Find("Lift");
    EXPECT_FLOAT_EQ(course.Y(lift), 0);
    const EntityRef character = course.Add(At(0, 0.3, 0));
    course.Run(3);
    EXPECT_GT(course.Y(character), 2.8);
    // It is called once, and stands below until then.
    course.Run(10);
    EXPECT_NEAR(course.Y(lift), 0, 0.01);
}

}  // namespace
}  // namespace Simulation::Testing
