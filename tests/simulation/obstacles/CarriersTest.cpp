/*
 * Checks obstacles that carry, throw, slow down or kill characters, by running small maps and
 * comparing where the characters end up. Many tests make two runs that differ in one thing, such
 * as an obstacle that is destroyed or a component that is removed, so that the difference shows
 * the effect of that thing alone. A course is loaded, characters are added and steered, and then
 * time runs. Where a test changes the data of an obstacle by hand, it may call ItemRules::Init
 * again, because values derived from that data are computed there.
 */
#include <gtest/gtest.h>

#include "simulation/obstacles/ItemRules.h"
#include "simulation/obstacles/carriers/Carriers.h"
#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

using Lockstep::FixedQuaternion;

// --- What lies on the way ---

// What an obstacle changes for a character that runs ahead, or stands.
struct Surface {
    const char* Map;
    const char* Name;
    // The Z at which the character starts.
    float From;
    float Steer;
    // Sideways and Ahead are the differences in X and Z between the run with the obstacle and the
    // run without it.
    float Sideways;
    float Ahead;
};
class SurfaceTest : public testing::TestWithParam<Surface> {};

TEST_P(SurfaceTest, ChangesTheWay) {
    const Surface& surface = GetParam();
    const auto run = [&](bool isThere) {
        ObstacleCourse course(surface.Map);
        // The second run uses the same map without the obstacle. Subtracting its end point removes
        // the normal running, so that only the effect remains.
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
                                         Surface{"AccelerationBand", "Band", -4, 1, 0, 3.8f},
                                         Surface{"Mud", "Puddle", -4, 1, 0, -2.6f},
                                         Surface{"SandWall", "Wall", 0, 1, 0, -2.6f}),
                         [](const auto& info) { return std::string(info.param.Map); });

TEST(Carriers, ATrampolineLaunchesWhoRushesOntoItHigher) {
    const auto jump = [](bool rushes) {
        ObstacleCourse course("Trampoline");
        const EntityRef hero = course.Add(At(0, 1, 1), 0);
        course.Steer(0, 0, 1);
        course.Run(0.1);
        course.Steer(0, 0, 1, false, rushes);
        // The wait ends with the tick of the launch and gives up after 45 ticks. The height is
        // then followed for 20 more, and if no launch happened, the check for more than 2 fails.
        for (int i = 0; i < 45 && course.Raised<EventTrampolineEvent>() == 0; ++i) course.Tick();
        float highest = 0;
        for (int i = 0; i < 20; ++i) {
            course.Tick();
            highest = std::max(highest, course.Y(hero));
        }
        return highest;
    };
    const float normal = jump(false);
    EXPECT_GT(normal, 2);
    EXPECT_GT(jump(true), normal + 0.3);
}

TEST(Carriers, WhoLandsAfterAThrowStandsStill) {
    ObstacleCourse course("Trampoline");
    const EntityRef hero = course.Add(At(0, 0.5f, 4));
    course.Run(1.6);
    // This makes sure that the throw took place. Otherwise the character would have stood still
    // all along and the loop below would prove nothing.
    EXPECT_GT(course.Z(hero), 6);
    for (int i = 0; i < course.Ticks; ++i) {
        course.Tick();
        // The height is checked in each tick for a second, since a small hop after landing could
        // be over by the end of it.
        ASSERT_NEAR(course.Y(hero), 0, 0.005) << i;
    }
}

TEST(Carriers, ASlipperyFerryLeavesWithoutWhoStandsOnIt) {
    for (const bool isSlippery : {true, false}) {
        ObstacleCourse course("SlipperyFerry");
        const EntityRef ferry = course.Find("Ferry");
        // Without this component the same ferry takes the character along, which is the run to
        // compare with.
        if (!isSlippery) course->Remove<TriggerNoGround>(ferry);
        const EntityRef hero = course.Add(course.PositionOf(ferry) + At(0, 0.25f, 2));
        const float from = course.Z(ferry);
        course.Run(1);
        EXPECT_NEAR(course.Z(ferry) - from, 2, 0.2);
        // The character starts 2 ahead of the ferry's position. On the slippery one it stays
        // there, on the other it moves the same 2 as the ferry.
        EXPECT_NEAR(course.Z(hero) - from - 2, isSlippery ? 0 : 2, 0.2);
    }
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
    // The distance by which the character is thrown back.
    const auto strike = [](float speed) {
        ObstacleCourse course("BouncePad");
        const EntityRef bumper = course.Find("Bumper");
        const EntityRef hero = course.Add(At(0, 0, 3), 0);
        for (int i = 0; i < 60 && !course.Is(hero, RoleRules::IsHited); ++i) {
            // The bumper is moved by hand, by a thirtieth of its speed per tick: 4 becomes about
            // 0.13. The pad has to work out its speed from these steps.
            course.PositionOf(bumper).Z -= Fixed::FromFloat(speed / 30);
            course.Tick();
        }
        EXPECT_TRUE(course.Is(hero, RoleRules::IsHited));
        EXPECT_EQ(course.Raised<EventBounceEvent>(), 1);
        const float from = course.Z(hero);
        course.Run(0.7);
        // The bumper comes from positive Z, so the throw lowers Z and this difference is positive.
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
        // A reference, so the rotation read below is the current one after each run.
        const Lockstep::Transform3D& seesaw = course.TransformOf(course.Find(name));
        const EntityRef hero = course.Add(seesaw.Position + At(x, 0.25f, z), 0);
        course.Run(1);
        const Fixed first = FixedQuaternion::Angle(seesaw.Rotation, FixedQuaternion::Identity);
        EXPECT_GT(first, 5);
        // The upper side leans towards the lowered end. With the character at x 3, z 0, the X of
        // the up vector must be positive.
        EXPECT_GT(seesaw.Up().X * x + seesaw.Up().Z * z, 0) << "down where the character stands";
        course.Run(7);
        const FixedQuaternion tilted = seesaw.Rotation;
        // After eight seconds the tilt has reached its limit of 15 degrees.
        EXPECT_NEAR(FixedQuaternion::Angle(tilted, FixedQuaternion::Identity).ToFloat(), 15, 0.5);
        EXPECT_GT(course.Y(hero), -1.5) << "nobody slips off";

        course->Destroy(hero);
        course.Run(0.9);
        // The tilt remains for 0.9 seconds after the character is gone. Five seconds later the
        // seesaw is level again, exactly and not just nearly.
        EXPECT_EQ(seesaw.Rotation, tilted) << "it waits";
        course.Run(5);
        EXPECT_EQ(seesaw.Rotation, FixedQuaternion::Identity);
    }
}

TEST(Carriers, OppositeSidesOfASeesawCancelOut) {
    ObstacleCourse course("Seesaw");
    const EntityRef seesaw = course.Find("Seesaw");
    course.Add({0, 0, 3}, 0);
    const EntityRef second = course.Add({0, 0, -3}, 1);
    course.Run(2);
    // Equal distances on both sides cancel out without any remainder, whereas one character alone
    // tilts it.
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
        // With unRot set, the children are carried round but keep their own rotation.
        course->Get<ItemParent>(carousel).unRot = unRot;
        const EntityRef hero = course.Add(At(4, 0.5f, 0));
        course.Run(1);
        const Lockstep::Transform3D start = course.TransformOf(horse);
        // X equal to minus Z is 45 degrees of turn after one second. A whole turn takes 8 seconds,
        // so the 64 seconds below are 8 turns.
        EXPECT_NEAR(start.Position.X.ToFloat(), start.Position.Z.ToFloat() * -1, 0.3) << "an eighth";
        // After about a minute, the horse has made whole turns and is at the same place.
        course.Run(64);
        EXPECT_LT(FixedVector3::Distance(course.PositionOf(horse), start.Position), Fixed::FromFloat(0.1f));
        EXPECT_LT(FixedVector3::Distance(course.PositionOf(hero), course.PositionOf(horse)).ToFloat(), 0.6)
            << "who stands on it stays there";
        const auto& rotation = course.TransformOf(unRot ? hero : carousel).Rotation;
        // A child turns with the carousel, or keeps the identity if unRot is set.
        EXPECT_LT(FixedQuaternion::Angle(course.TransformOf(horse).Rotation,
                                         unRot ? FixedQuaternion::Identity : rotation)
                      .ToFloat(),
                  2);

        // A child can also move by itself.
        course.PositionOf(horse).Y += 1;
        course.Run(1);
        // The horse was at 0.25 and is raised by 1. The parent must adopt the new height instead
        // of pulling the child back to the old one.
        EXPECT_NEAR(course.Y(horse), 1.25, 0.01);
        // Switching off the parent takes the horse away too, so the character falls to the ground.
        ItemRules::SetActive(*course, course->Get<ItemParent>(carousel), false);
        course.Run(1);
        EXPECT_NEAR(course.Y(hero), 0, 0.05) << "nothing is there any more";
        EXPECT_EQ(course.Lines, std::vector<std::string>());
    }
}

TEST(Carriers, AParentGoesOnWithoutAChild) {
    ObstacleCourse course("Parent");
    const EntityRef carousel = course.Find("Carousel"), horse = course.Find("Horse");
    course->Destroy(course.Find("Coach"));
    course.Run(1);
    EXPECT_GT(FixedVector3::Distance(course.PositionOf(horse), At(4, 0.25f, 0)), 2);
    EXPECT_EQ(course.Lines, std::vector<std::string>());
    // A child lost during the run is passed over silently. Setting the parent up again with the
    // missing child logs one line, and the others still move.
    ItemRules::Init(*course, course->Get<ItemParent>(carousel), carousel);
    const FixedVector3 before = course.PositionOf(horse);
    course.Run(1);
    EXPECT_GT(FixedVector3::Distance(course.PositionOf(horse), before), 2);
    EXPECT_EQ(course.Lines.size(), 1);
}

// --- Pipes ---

TEST(Carriers, APipeCarriesWhoEntersItToItsEnd) {
    ObstacleCourse course("Pipeline");
    // They start 3 apart, so they enter one after the other and are in the pipe at the same time
    // for a while.
    const EntityRef heroes[] = {course.Add(At(0, 0, 3), 0), course.Add({}, 1)};
    course.Steer(0, 0, 1);
    course.Steer(1, 0, 1);
    int ticks[] = {0, 0};
    float highest = 0;
    for (int i = 0; i < 150; ++i) {
        course.Tick();
        for (int hero = 0; hero < 2; ++hero) {
            if (course.RoleOf(heroes[hero]).roleAnimatState != RoleAnimatState::Pipeline) continue;
            ++ticks[hero];
            highest = std::max(highest, course.Y(heroes[hero]));
        }
    }
    EXPECT_NEAR(highest, 5, 0.01);
    for (int hero = 0; hero < 2; ++hero) {
        // The ticks are counted for each character alone. 90 of them are three seconds, and
        // sharing the pipe must not change that.
        EXPECT_NEAR(ticks[hero], 90, 3) << "its time, whoever else is in there";
        EXPECT_NEAR(course.X(heroes[hero]), 6, 0.1);
        EXPECT_GT(course.Z(heroes[hero]), 8) << "and it goes on by itself";
    }
}

TEST(Carriers, NobodyStaysInAPipe) {
    // Something happens to the character or to the pipe in the middle of the ride.
    const std::function<void(ObstacleCourse&, EntityRef, EntityRef)> accidents[] = {
        [](ObstacleCourse& course, EntityRef hero, EntityRef) {
            RoleRules::Die(*course, course.RoleOf(hero));
        },
        [](ObstacleCourse& course, EntityRef, EntityRef pipe) { ItemRules::ItemDestroy(*course, pipe); },
    };
    for (const auto& accident : accidents) {
        ObstacleCourse course("Pipeline");
        const EntityRef hero = course.Add(At(0, 0, 3), 0), pipe = course.Find("Pipe");
        course.Steer(0, 0, 1);
        course.Run(1.5);
        // The accident only means something if the character is in the pipe at this moment.
        ASSERT_EQ(course.RoleOf(hero).roleAnimatState, RoleAnimatState::Pipeline);
        accident(course, hero, pipe);
        course.Run(2.5);
        EXPECT_EQ(course.RoleOf(hero).roleAnimatState, RoleAnimatState::None);
        EXPECT_LT(course.Y(hero), 0.1) << "it falls";
        // The end of the pipe is at x 6, so this shows that the ride was broken off before its
        // middle.
        EXPECT_LT(course.X(hero), 3);
    }
}

TEST(Carriers, PipesWithoutLengthOrTimeDoNoHarm) {
    ObstacleCourse course("Pipeline");
    const EntityRef entity = course.Find("Pipe");
    ItemPipeline& pipe = course->Get<ItemPipeline>(entity);
    // The time is used when the pipe is set up, so Init has to run again after the change.
    pipe.time = 0;
    ItemRules::Init(*course, pipe, entity);
    const EntityRef hero = course.Add(At(0, 0, 4));
    course.Run(0.3);
    // With no time to spread the ride over, the character moves on by one point per tick and is at
    // the end, x 6 and z 8, within 0.3 seconds.
    EXPECT_NEAR(course.X(hero), 6, 0.01) << "a point a tick";
    EXPECT_NEAR(course.Z(hero), 8, 0.01);

    course->Heap().Resolve(pipe.points).Clear();
    EXPECT_EQ(course.Lines, std::vector<std::string>());
    // Setting up a pipe without points logs one line, and the entrance then has no effect.
    ItemRules::Init(*course, pipe, entity);
    course.PositionOf(hero) = At(0, 0, 4);
    course.Run(0.3);
    EXPECT_EQ(course.PositionOf(hero).Horizontal(), FixedVector3(0, 0, 4)) << "it takes nobody in";
    EXPECT_EQ(course.Lines.size(), 1);
}

}  // namespace
}  // namespace Simulation::Testing
