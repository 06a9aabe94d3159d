#include <gtest/gtest.h>

#include "simulation/obstacles/movers/Movers.h"
#include "simulation/obstacles/movers/Platforms.h"
#include "simulation/obstacles/movers/Spinners.h"
#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

using Lockstep::FixedQuaternion;
using Lockstep::Transform3D;

// --- The maps ---

// The way of a character that stands in the way of an obstacle, or on it.
struct Ride {
    const char* Map;
    FixedVector3 From;
    double Seconds;
    FixedVector3 To;
    bool Falls;
};
class MoverMapTest : public testing::TestWithParam<Ride> {};

TEST_P(MoverMapTest, TakesCharactersAlong) {
    const Ride& ride = GetParam();
    ObstacleCourse course(ride.Map);
    const EntityRef hero = course.Add(ride.From, 0);
    const int falls = course.RunAndCount<EventPlayerHitDown>(ride.Seconds);
    EXPECT_EQ(falls > 0, ride.Falls);
    // The landing place of a thrown character is not exact.
    EXPECT_LT(FixedVector3::Distance(course.PositionOf(hero), ride.To).ToFloat(), ride.Falls ? 1 : 0.2)
        << course.X(hero) << " " << course.Y(hero) << " " << course.Z(hero);
    EXPECT_EQ(course.Lines, std::vector<std::string>());
}

INSTANTIATE_TEST_SUITE_P(Movers, MoverMapTest,
                         testing::Values(Ride{"Ferry", {}, 7, {0, 0, 8}, false},
                                         Ride{"Lift", At(0, 0.2f, 0), 6, At(0, 4.15f, 0), false},
                                         Ride{"TurningBridge", {0, 0, 4}, 4, {4, 0, 0}, false},
                                         Ride{"RevolvingDoor", {0, 0, -2}, 3, At(-2.2f, 0, -1.3f), false},
                                         Ride{"RollingBall", {}, 3, {0, 0, 4}, true},
                                         Ride{"TumblingCube", {}, 6, At(0, 0, 2.6f), true},
                                         Ride{"Hammer", {2, 0, 0}, 3, {5, 0, 0}, true},
                                         Ride{"SpinningBar", {0, 0, 4}, 3, At(1.4f, 0, 4.2f), true},
                                         Ride{"CirclingBall", {0, 0, -4}, 4, At(-1.9f, 0, -4.5f), true}),
                         [](const auto& info) { return std::string(info.param.Map); });

// --- Rules ---

class MoverTest : public testing::Test {
protected:
    // A course with a curve that begins at a quarter of the way and takes two seconds.
    struct Curves : TestCourse {
        Curves() {
            const auto config = std::make_shared<PlatformConfig>();
            config->curve = Lockstep::FixedCurve({{0, Fixed(1) / 4, Fixed(1) / 4, Fixed(1) / 4},
                                                  {2, Fixed(3) / 4, Fixed(1) / 4, Fixed(1) / 4}});
            Late = {Assets.Add(config, "Late")};
        }
        AssetRefPlatformConfig Late;
    };

    // Makes an obstacle and calls its Init, at the game time of 100 seconds.
    template <class TItem>
    EntityRef Make(const TItem& item, const Transform3D& transform = {}) {
        const EntityRef entity = Course->Create();
        Course->Add(entity, transform);
        ItemRules::Init(*Course, Course->Add(entity, item), entity);
        return entity;
    }
    template <class T>
    Lockstep::ListHandle<T> List(const std::vector<T>& values) {
        const auto handle = Course->Heap().AllocateList<T>();
        for (const T& value : values) Course->Heap().Resolve(handle).Add(value);
        return handle;
    }
    static OneMove Leg(const FixedVector3& position, Fixed time, Fixed stayTime = 0,
                       MoveEnum moveType = MoveEnum::Normal) {
        OneMove leg{};
        leg.moveType = moveType;
        leg.position = position;
        leg.time = time;
        leg.stayTime = stayTime;
        return leg;
    }
    static OneRotate Step(Fixed angle, Fixed time, Fixed stayTime = 0) {
        OneRotate step{};
        step.angle = angle;
        step.time = time;
        step.stayTime = stayTime;
        return step;
    }
    ItemMove Mover(const std::vector<OneMove>& legs) {
        ItemMove item{};
        item.moves = List(legs);
        return item;
    }
    Fixed AngleTo(EntityRef entity, const FixedQuaternion& rotation) {
        return FixedQuaternion::Angle(Course.TransformOf(entity).Rotation, rotation);
    }

    Curves Course;
};

TEST_F(MoverTest, LegsFollowEachOtherAndEndWhereTheyShould) {
    ItemMove item = Mover({Leg({0, 0, 3}, 1, 1), Leg({3, 0, 0}, Fixed(1) / 2)});
    item.IsLocal = true;
    item.startDelay = 1;
    const FixedVector3 start = {5, 1, 2};
    const EntityRef entity = Make(item, {start, FixedQuaternion::Euler({0, 90, 0})});
    Course.Run(1.9);
    EXPECT_EQ(Course.PositionOf(entity), start);
    EXPECT_FALSE(Course->Get<ItemMove>(entity).isPlaying);
    Course.Run(0.6);
    // A movement by others is added to the obstacle's own movement.
    Course.PositionOf(entity).Y += 2;
    EXPECT_NEAR(Course.X(entity), 6.5, 0.3);
    EXPECT_TRUE(Course->Get<ItemMove>(entity).isPlaying);
    Course.Run(1.5);
    EXPECT_LT(FixedVector3::Distance(Course.PositionOf(entity), {8, 3, -1}), Fixed(1) / 1000);
    EXPECT_FALSE(Course->Get<ItemMove>(entity).awake);
}

TEST_F(MoverTest, ALoopComesBackToItsPlace) {
    ItemMove item = Mover({Leg({0, 0, 3}, 1, 0, MoveEnum::Sphere), Leg({0, 0, -3}, 1, 0, MoveEnum::Sphere)});
    item.Rotate_Radius = 1;
    item.loop = true;
    for (const int pause : {0, 2}) {
        item.loopWaitTime = pause;
        item.moves = ItemRules::Copy(*Course, item).moves;
        const auto legs = Course->Heap().Resolve(item.moves);
        for (OneMove& leg : legs) leg.moveType = MoveEnum::Sphere;
        const EntityRef entity = Make(item);
        Course.Run(1);
        // A ball turns by the distance that its surface rolls.
        EXPECT_LT(AngleTo(entity, FixedQuaternion::Euler({Fixed(Course.Z(entity) * 57.3), 0, 0})), 1);
        Course.Run(1.15);
        EXPECT_EQ(Course.TransformOf(entity), Transform3D());
        Course.Run(1);
        EXPECT_EQ(Course.Z(entity) > 2, pause == 0);
        Course.Run(2);
        EXPECT_EQ(Course->Get<ItemMove>(entity).isPlaying, true);
    }
}

TEST_F(MoverTest, ActionsStartAndPauseIt) {
    ItemMove item = Mover({Leg({0, 0, 3}, 1), Leg({3, 0, 0}, 1)});
    item.startDelay = -1;
    const EntityRef entity = Make(item);
    Course.Run(2);
    EXPECT_EQ(Course.PositionOf(entity), FixedVector3());
    ItemMove& mover = Course->Get<ItemMove>(entity);
    ItemRules::Reset(*Course, mover);
    Course.Run(1.5);
    ItemRules::Pause(mover);
    const FixedVector3 paused = Course.PositionOf(entity);
    EXPECT_EQ(paused.Z, 3);
    Course.Run(1);
    EXPECT_EQ(Course.PositionOf(entity), paused);
    ItemRules::Reset(*Course, mover);
    Course.Run(3);
    EXPECT_EQ(Course.PositionOf(entity), paused + FixedVector3(3, 0, 3));
}

TEST_F(MoverTest, APressLeavesCharactersOnTheGround) {
    const EntityRef hero = Course.Add({});
    const EntityRef press = Course.AddArea({0, 5, 0}, Mover({Leg({0, -2, 0}, 1)}));
    Course->Get<Lockstep::Collider3D>(press).IsTrigger = false;
    ItemRules::Init(*Course, Course->Get<ItemMove>(press), press);
    for (int i = 0; i < 60; ++i) {
        Course.Tick();
        ASSERT_NEAR(Course.Y(hero), 0, 0.1) << i;
    }
    EXPECT_EQ(Course.Y(press), 3);
}

TEST_F(MoverTest, AtTheEndItGoesOrHidesItsChildren) {
    ItemMove item = Mover({Leg({0, 0, 3}, 1)});
    item.moveEndCallbackEnum = MoveEndCallbackEnum::Die;
    const EntityRef dying = Make(item);
    item = ItemRules::Copy(*Course, item);
    item.moveEndCallbackEnum = MoveEndCallbackEnum::Hide;
    const EntityRef hiding = Make(item);
    const EntityRef child = Course.AddArea({}, ItemBase{});
    ItemParent parent{};
    parent.active = true;
    parent.childs = List<EntityRef>({child});
    Course->Add(hiding, parent);
    EXPECT_EQ(Course.RunAndCount<EventItemDestroyEvent>(1.5), 1);
    EXPECT_FALSE(Course->Exists(dying));
    EXPECT_TRUE(Course->Exists(hiding));
    EXPECT_TRUE(Course->Get<Lockstep::Collider3D>(child).IsDisabled);
}

TEST_F(MoverTest, ACurveThatIsNotDoneInTimeIsCut) {
    OneMove leg = Leg({0, 0, 8}, 1);
    leg.curveConfig = Course.Late;
    const EntityRef moving = Make(Mover({leg}));
    ItemMutilRotate item{};
    item.axis = {0, 1, 0};
    item.rotations = List<OneRotate>({Step(80, 1)});
    Course->Heap().Resolve(item.rotations)[0].platform.curveConfig = Course.Late;
    const EntityRef turning = Make(item);
    // The obstacle does not make the part of the way that the curve has already covered at its beginning.
    Course.Run(0.9);
    EXPECT_NEAR(Course.Z(moving), 8 * 0.25 * 0.85, 0.1);
    EXPECT_NEAR(Course.TransformOf(turning).Rotation.EulerAngles().Y.ToFloat(), 80 * 0.25 * 0.85, 1);
    Course.Run(0.3);
    EXPECT_EQ(Course.PositionOf(moving), FixedVector3(0, 0, 6));
    EXPECT_LT(AngleTo(turning, FixedQuaternion::Euler({0, 60, 0})), Fixed(1) / 10);
}

TEST_F(MoverTest, ACubeTipsOnceForEachMetreThatItBegins) {
    ItemMove item = Mover({Leg({Fixed(5) / 2, 0, 0}, 5, Fixed(1) / 2, MoveEnum::Cube)});
    item.Rotate_Radius = 1;
    const EntityRef entity = Make(item, {{0, 1, 0}});
    // The cube turns by 180 degrees a second.
    Course.Run(0.75);
    EXPECT_NEAR(Course.Y(entity), 1.414, 0.02);
    EXPECT_NEAR(Course.X(entity), 1, 0.2);
    Course.Run(3);
    EXPECT_EQ(Course.PositionOf(entity), FixedVector3(6, 1, 0));
    // Each roll has gone on to the end of its tick.
    EXPECT_LT(AngleTo(entity, FixedQuaternion::Euler({0, 0, -270})), 3 * 6);
}

TEST_F(MoverTest, ACopyHasLegsOfItsOwnAndAllAreStraight) {
    ItemMove item = Mover({Leg({0, 0, 2}, 1, 0, MoveEnum::Cube)});
    item.loopWaitTime = 3;
    const EntityRef first = Make(item);
    const EntityRef second = Make(ItemRules::Copy(*Course, Course->Get<ItemMove>(first)), {{9, 0, 0}});
    Course.Run(1.1);
    EXPECT_EQ(Course.PositionOf(second), FixedVector3(9, 0, 2));
    EXPECT_EQ(Course->Get<ItemMove>(second).loopWaitTime, 0);
    EXPECT_NE(Course->Get<ItemMove>(first).moves, Course->Get<ItemMove>(second).moves);
}

// Whatever the rounding errors of a turn are, the next turn begins at the exact angle. This also holds for a
// tilted obstacle.
TEST_F(MoverTest, FixedTurnsDoNotAddUpTheirErrors) {
    for (const bool isLocal : {false, true}) {
        ItemMutilRotate item{};
        item.isFixed = item.loop = true;
        item.isLocal = isLocal;
        item.axis = {0, 1, 0};
        item.rotations = List<OneRotate>({Step(120, 1, 1), Step(120, 1, 1), Step(120, 1, 1)});
        const FixedQuaternion start = FixedQuaternion::Euler({30, 0, 0});
        const EntityRef entity = Make(item, {{}, start});
        for (int step = 1; step <= 6; ++step) {
            Course.Run(2);
            const FixedQuaternion turn = FixedQuaternion::Euler({0, step * 120, 0});
            const FixedQuaternion wanted = isLocal ? start * turn : turn * start;
            EXPECT_LT(AngleTo(entity, wanted), 10) << isLocal << step;
        }
    }
}

TEST_F(MoverTest, ARotatorThatWaitsForTheRaceBeginsWithIt) {
    Course->Global().gameTime = 0;
    ItemMutilRotate item{};
    item.awakeInProgress = true;
    item.axis = {0, 1, 0};
    item.rotations = List<OneRotate>({Step(90, 1)});
    const EntityRef entity = Make(item);
    Fight& fight = Course->GetOrAddSingleton<Fight>();
    fight.State = EGameplayState::Waiting;
    Course.Run(3);
    EXPECT_EQ(Course.TransformOf(entity).Rotation, FixedQuaternion::Identity);
    fight.State = EGameplayState::InProgress;
    Course.Run(0.5);
    EXPECT_LT(AngleTo(entity, FixedQuaternion::Euler({0, 45, 0})), 5);
    fight.State = EGameplayState::Finished;
    const FixedQuaternion paused = Course.TransformOf(entity).Rotation;
    Course.Run(2);
    EXPECT_EQ(Course.TransformOf(entity).Rotation, paused);
}

TEST_F(MoverTest, APendulumSwingsToBothSidesWhicheverWayItBegins) {
    for (const int speed : {1, -1}) {
        ItemPendulum item{};
        item.axis = {0, 0, 1};
        item.limit = 40;
        item.speed = Fixed::Pi * speed;
        const EntityRef entity = Make(item);
        float lowest = 0, highest = 0;
        for (int i = 0; i < 60; ++i) {
            Course.Tick();
            const float angle = Course.TransformOf(entity).Rotation.EulerAngles().Z.ToFloat();
            if (i == 7) EXPECT_NEAR(angle, 20 * speed, 2);
            lowest = std::min(lowest, angle);
            highest = std::max(highest, angle);
        }
        EXPECT_NEAR(lowest, -40, 1.5);
        EXPECT_NEAR(highest, 40, 1.5);
    }
}

TEST_F(MoverTest, FollowersGoOnWithoutTheirCentre) {
    const EntityRef centre = Make(ItemRotate{.speed = 0}, {{1, 0, 0}});
    const EntityRef orbiting = Make(ItemRotAround{.centerEntity = centre, .speed = 90}, {{3, 5, 0}});
    const EntityRef beside = Make(ItemSurround{.parentEntity = centre}, {{1, 5, 2}});
    Course.PositionOf(centre).X = 11;
    Course.PositionOf(orbiting).X = 13;
    Course.TransformOf(centre).Rotation = FixedQuaternion::Euler({0, 90, 0});
    Course->Get<ItemRotate>(centre).startRot = Course.TransformOf(centre).Rotation;
    Course.Run(1);
    EXPECT_LT(FixedVector3::Distance(Course.PositionOf(orbiting), {11, 5, -2}).ToFloat(), 0.01);
    EXPECT_LT(FixedVector3::Distance(Course.PositionOf(beside), {13, 5, 0}).ToFloat(), 0.01);
    EXPECT_EQ(Course.TransformOf(beside).Rotation, Course.TransformOf(centre).Rotation);
    Course->Destroy(centre);
    Course.Run(1);
    EXPECT_LT(FixedVector3::Distance(Course.PositionOf(orbiting), {9, 5, 0}).ToFloat(), 0.01);
    EXPECT_EQ(Course.Lines, std::vector<std::string>());
}

// Each faulty obstacle logs one line at the beginning, and does not disturb others.
TEST_F(MoverTest, FaultyOnesStandStill) {
    const EntityRef entities[] = {
        Make(ItemMove{}),
        Make(Mover({})),
        Make(Mover({Leg({0, 0, 1}, 0)})),
        Make(Mover({Leg({}, 1)})),
        Make(Mover({Leg({0, 0, 1}, 0, 0, MoveEnum::Cube)})),
        Make(ItemMutilRotate{.rotations = List<OneRotate>({Step(90, 0)}), .axis = {0, 1, 0}}),
        Make(ItemMutilRotate{}),
        Make(ItemRotAround{.speed = 90}),
        Make(ItemSurround{}),
    };
    for (const EntityRef entity : entities) {
        if (ItemMove* const mover = Course->TryGet<ItemMove>(entity)) ItemRules::Reset(*Course, *mover);
        if (ItemMutilRotate* const rotator = Course->TryGet<ItemMutilRotate>(entity))
            ItemRules::Restart(*Course, *rotator);
    }
    const EntityRef nowhere = Course->Create();
    ItemRules::Init(*Course, Course->Add<ItemPendulum>(nowhere), nowhere);
    OneMove leg = Leg({0, 0, 3}, 1);
    leg.curveConfig.Id = {12345};
    const EntityRef healthy = Make(Mover({leg}));
    EXPECT_EQ(Course.Lines.size(), std::size(entities) + 2);
    Course.Run(2);
    EXPECT_EQ(Course.Lines.size(), std::size(entities) + 2);
    for (const EntityRef entity : entities) EXPECT_EQ(Course.TransformOf(entity), Transform3D());
    EXPECT_EQ(Course.PositionOf(healthy), FixedVector3(0, 0, 3));
}

}  // namespace
}  // namespace Simulation::Testing
