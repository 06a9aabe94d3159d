#include <gtest/gtest.h>

#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/rules/utilities/IListExtensions.h"
#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

using Lockstep::FixedQuaternion;

// --- What lies on the way ---

// What an obstacle does to the way of a character that runs ahead, or stands.
struct Surface {
    const char* Map;
    const char* Name;
    float From;
    float Steer;
    float Sideways;
    float Ahead;
};
class SurfaceTest : public testing::TestWithParam<Surface> {};

TEST_P(SurfaceTest, ChangesTheWay) {
    const Surface& surface = GetParam();
    const auto run = [&](bool isThere) {
        ObstacleCourse course(surface.Map);
        if (!isThere) course->Destroy(course.Find(surface.Name));
        const EntityRef hero = course.Add(At(0, 0, surface.From), 0);
        course.Steer(0, 0, surface.Steer);
        course.Run(1.5);
        EXPECT_EQ(course.Lines, std::vector<std::string>());
        return course.PositionOf(hero);
    };
    const FixedVector3 change = run(true) - run(false);
    EXPECT_NEAR(change.X.ToFloat(), surface.Sideways, 0.2);
    EXPECT_NEAR(change.Z.ToFloat(), surface.Ahead, 0.2);
}

INSTANTIATE_TEST_SUITE_P(Carriers, SurfaceTest,
                         testing::Values(Surface{"ForceZone", "Fan", 0, 1, 2.5, 0},
                                         Surface{"VelocityZone", "Conveyor", 0, 0, 0, 4.5},
                                         Surface{"AccelerationBand", "Band", -4, 1, 0, 3},
                                         Surface{"Mud", "Puddle", -4, 1, 0, -3},
                                         Surface{"SandWall", "Wall", 0, 1, 0, -3}),
                         [](const auto& info) { return std::string(info.param.Map); });

TEST(Carriers, ATrampolineLaunchesWhoRushesOntoItHigher) {
    const auto jump = [](bool rushes) {
        ObstacleCourse course("Trampoline");
        const EntityRef hero = course.Add(At(0, rushes ? 2 : 0, 1), 0);
        course.Steer(0, 0, 1);
        course.Run(0.1);
        course.Steer(0, 0, 1, false, rushes);
        float highest = 0;
        for (int i = 0; i < 45; ++i) {
            course.Tick();
            if (course.RoleOf(hero).trampolineData.IsTrampolineed)
                highest = std::max(highest, course.Y(hero));
        }
        return highest;
    };
    const float normal = jump(false);
    EXPECT_GT(normal, 2);
    EXPECT_GT(jump(true), normal + 0.3);
}

TEST(Carriers, WhoRunsIntoThornsDies) {
    ObstacleCourse course("DeadArea");
    const EntityRef hero = course.Add({}, 0);
    course.Steer(0, 0, 1);
    course.Run(1);
    EXPECT_TRUE(course.Is(hero, RoleRules::IsDied));
    EXPECT_LT(course.Z(hero), 4);
}

TEST(Carriers, ABouncePadStrikesAsFastAsItComes) {
    // How far back the character is thrown.
    const auto strike = [](float speed) {
        ObstacleCourse course("BouncePad");
        const EntityRef bumper = course.Find("Bumper");
        const EntityRef hero = course.Add(At(0, 0, 3), 0);
        for (int i = 0; i < 60 && !course.Is(hero, RoleRules::IsHited); ++i) {
            course.PositionOf(bumper).Z -= Fixed::FromFloat(speed / 30);
            course.Tick();
        }
        EXPECT_TRUE(course.Is(hero, RoleRules::IsHited));
        EXPECT_EQ(course.Raised<EventBounceEvent>(), 1);
        const float from = course.Z(hero);
        course.Run(0.7);
        return from - course.Z(hero);
    };
    const float slow = strike(0.5);
    EXPECT_GT(slow, 1);
    EXPECT_GT(strike(4), slow * 1.2);
}

// --- Seesaws ---

TEST(Carriers, ASeesawTiltsUnderWhoStandsOnItAndComesBack) {
    for (const auto& [map, name, x, z] : {std::tuple("Seesaw", "Seesaw", 0, 3),
                                          {"Seesaw", "Seesaw", 1, -3},
                                          {"BalancedPlate", "Plate", 3, 0},
                                          {"BalancedPlate", "Plate", -2, 2},
                                          {"BalancedPlate", "Plate", 0, -3}}) {
        SCOPED_TRACE(testing::Message() << map << " " << x << " " << z);
        ObstacleCourse course(map);
        const Lockstep::Transform3D& seesaw = course.TransformOf(course.Find(name));
        const EntityRef hero = course.Add(seesaw.Position + At(x, 0.25f, z), 0);
        course.Run(1);
        const Fixed first = FixedQuaternion::Angle(seesaw.Rotation, FixedQuaternion::Identity);
        EXPECT_GT(first, 5);
        EXPECT_GT(seesaw.Up().X * x + seesaw.Up().Z * z, 0) << "down where the character stands";
        course.Run(7);
        const FixedQuaternion tilted = seesaw.Rotation;
        EXPECT_NEAR(FixedQuaternion::Angle(tilted, FixedQuaternion::Identity).ToFloat(), 15, 0.5);
        EXPECT_GT(course.Y(hero), 0.3) << "nobody slips off";

        course->Destroy(hero);
        course.Run(0.9);
        EXPECT_EQ(seesaw.Rotation, tilted) << "it waits";
        course.Run(5);
        EXPECT_EQ(seesaw.Rotation, FixedQuaternion::Identity);
    }
}

TEST(Carriers, OppositeSidesOfASeesawCancelOut) {
    ObstacleCourse course("Seesaw");
    const EntityRef seesaw = course.Find("Seesaw");
    course.Add(At(0, 1.7f, 3), 0);
    const EntityRef second = course.Add(At(0, 1.7f, -3), 1);
    course.Run(2);
    EXPECT_EQ(course.TransformOf(seesaw).Rotation, FixedQuaternion::Identity);
    course->Destroy(second);
    course.Run(1);
    EXPECT_GT(course.TransformOf(seesaw).Up().Z, 0);
}

// --- Parents ---

TEST(Carriers, AParentTakesItsChildrenAlong) {
    for (const bool unRot : {false, true}) {
        ObstacleCourse course("Parent");
        const EntityRef carousel = course.Find("Carousel"), horse = course.Find("Horse");
        course->Get<ItemParent>(carousel).unRot = unRot;
        const EntityRef hero = course.Add(course.PositionOf(horse) + At(0.5f, 0.25f, 0));
        // Twice around, with a turn of its own on top.
        for (int i = 0; i < 16 * 30; ++i) {
            course.Tick();
            EXPECT_NEAR(course.PositionOf(horse).Horizontal().Length().ToFloat(), 4, 0.02);
            EXPECT_LT(FixedVector3::Distance(course.PositionOf(hero), course.PositionOf(horse)), 1);
        }
    }
}

// --- Pipes ---

TEST(Carriers, APipeCarriesWhoEntersItToItsEnd) {
    ObstacleCourse course("Pipeline");
    const EntityRef first = course.Add(At(0, 0, 3), 0), second = course.Add({}, 1);
    course.Steer(0, 0, 1);
    course.Steer(1, 0, 1);
    std::map<EntityRef, int> ticks;
    float highest = 0;
    for (int i = 0; i < 150; ++i) {
        course.Tick();
        for (const EntityRef hero : {first, second}) {
            if (course.RoleOf(hero).roleAnimatState != RoleAnimatState::Pipeline) continue;
            ++ticks[hero];
            highest = std::max(highest, course.Y(hero));
        }
    }
    for (const EntityRef hero : {first, second}) {
        EXPECT_NEAR(ticks[hero], 90, 3) << "its time, whatever the others do";
        EXPECT_NEAR(course.X(hero), 6, 0.1);
        EXPECT_FALSE(course->Get<Lockstep::Body3D>(hero).IsKinematic);
    }
    EXPECT_NEAR(highest, 5, 0.1);
}

}  // namespace
}  // namespace Simulation::Testing
