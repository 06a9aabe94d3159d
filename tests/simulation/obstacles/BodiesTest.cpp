/*
 * Exercises obstacles that have physics bodies, in two groups. The first loads obstacle maps, lets
 * them run for some seconds and checks who was knocked down, where things flew and whether the
 * frame keeps its size. The second builds single entities with Make and hands them to ItemRules or
 * lets the systems run. State lives in the frame of the course, so tests change components through
 * references, call Init or InitializeSystems where the rules need it once the components are set,
 * and read a force before another call or tick can replace it.
 */
#include <gtest/gtest.h>

#include "platform/lockstep/physics/Body3D.h"
#include "simulation/obstacles/bodies/PhysicsBodies.h"
#include "simulation/obstacles/bodies/Spawners.h"
#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

using Lockstep::Body3D;
using Lockstep::Transform3D;

// --- The maps ---

struct Strike {
    const char* Map;
    FixedVector3 Place;  // of a character in the way
    // The test brackets this moment: one second earlier the character must still stand. With 3.5
    // the blow has to come after 2.5 and by 3.5 seconds.
    double Seconds;      // until it lies on the ground
};
class StrikingMapTest : public testing::TestWithParam<Strike> {};

TEST_P(StrikingMapTest, KnocksCharactersDown) {
    ObstacleCourse course(GetParam().Map);
    const EntityRef hero = course.Add(GetParam().Place, 0);
    course.Run(GetParam().Seconds - 1);
    EXPECT_FALSE(course.Is(hero, RoleRules::IsHited));
    course.Run(1);
    EXPECT_TRUE(course.Is(hero, RoleRules::IsHited));
    // A change of state alone is not enough, the blow must also have moved the character.
    EXPECT_GT(FixedVector3::Distance(course.PositionOf(hero), GetParam().Place).ToFloat(), 0.2f);
    EXPECT_EQ(course.Lines, std::vector<std::string>());
}

INSTANTIATE_TEST_SUITE_P(Bodies, StrikingMapTest,
                         testing::Values(Strike{"Boulder", {}, 3.5}, Strike{"Boulders", {}, 4.7},
                                         Strike{"Logs", {}, 3.5}, Strike{"Cannon", {}, 2.2},
                                         Strike{"Shadow", {0, 0, -4}, 2}, Strike{"Satellite", {5, 0, 0}, 1}),
                         [](const auto& info) { return std::string(info.param.Map); });

TEST(BeachBallMap, IsKickedByCharacters) {
    ObstacleCourse course("BeachBall");
    const EntityRef ball = course.Find("Beach ball");
    course.Add({}, 0);
    course.Steer(0, 0, 1);
    EXPECT_GT(course.RunAndCount<EventHitItemEvent>(2), 0);
    // The character starts at the origin and runs towards positive Z, so the ball has to be kicked
    // that way and be more than 10 ahead after two seconds.
    EXPECT_GT(course.Z(ball), 10);
}

// Many cannonballs bounce back from the ship between the two cannons.
TEST(StarHillMap, PostsInTheSeaStopCannonballs) {
    constexpr float radii = 0.8f, sea = -7, muzzle = 1.5f;
    ObstacleCourse course("StarHill", 30, "StarHill");
    int below = 0;
    for (int i = 0; i < 60 * course.Ticks; ++i) {
        course.Tick();
        for (const auto [ball, body] : course->Walk<ItemPhysicsBody>()) {
            for (const auto [cannon, control] : course->Walk<ItemLaunchControl>()) {
                FixedVector3 way = course.PositionOf(ball) - course.PositionOf(cannon);
                // A ball less than 1.5 below this cannon is skipped because it may just have been
                // fired, and one below -7 has already sunk past the part that matters. With the
                // cannon at height 4, a ball at height 2 is tested, since -2 is not above -1.5.
                if (way.Y.ToFloat() > -muzzle || course.PositionOf(ball).Y.ToFloat() < sea) continue;
                // Only the horizontal distance is compared. With the height left in, a ball 2
                // below the cannon would pass the check wherever it is.
                way.Y = 0;
                ASSERT_GT(way.Length().ToFloat(), radii);
                ++below;
            }
        }
    }
    // If no ball ever got below a cannon, the loop would assert nothing and the test would pass
    // for no reason.
    EXPECT_GT(below, 0);
}

// The number of thrown objects and the memory of the frame must not grow.
class EndlessMapTest : public testing::TestWithParam<std::pair<const char*, int>> {};

TEST_P(EndlessMapTest, StaysAsItIs) {
    const auto& [map, most] = GetParam();
    ObstacleCourse course(map);
    const int others = course->EntityCount();
    int thrown = 0;
    // The first 30 seconds let the heap reach its working size before it is measured. The 570
    // seconds after that make ten minutes in all.
    course.Run(30);
    const std::size_t size = course->Heap().Bytes().size();
    for (int i = 0; i < 570 * course.Ticks; ++i) {
        course.Tick();
        thrown = std::max(thrown, course->EntityCount() - others);
    }
    // The peak must be met exactly, so a map that throws too little fails as well. For Fruits, 0
    // means that the count never rises above the one at the start.
    EXPECT_EQ(thrown, most);
    EXPECT_EQ(course->Heap().Bytes().size(), size);
}

INSTANTIATE_TEST_SUITE_P(Bodies, EndlessMapTest,
                         testing::Values(std::pair("Boulders", 2), std::pair("Logs", 2),
                                         std::pair("Cannon", 2), std::pair("Fruits", 0)),
                         [](const auto& info) { return std::string(info.param.first); });

// --- Rules ---

class BodyTest : public testing::Test {
protected:
    // An entity with a body and these other components.
    template <class... TComponents>
    EntityRef Make(const FixedVector3& position, Fixed mass, const TComponents&... components) {
        const EntityRef entity = Course->Create();
        Course->Add<Transform3D>(entity, {position});
        Body3D body{};
        body.InverseMass = Fixed(1) / mass;
        body.IsActive = true;
        Course->Add(entity, body);
        (Course->Add(entity, components), ...);
        return entity;
    }
    // This refers to the component in the frame, so a velocity set through it is what the rules
    // see, and a force they add can be read back.
    Body3D& BodyOf(EntityRef entity) { return Course->Get<Body3D>(entity); }
    // The name is completed before the lookup: "Ball/Boulder" is searched as
    // "Ball/Boulder|EntityPrototype".
    Lockstep::AssetRef<Lockstep::EntityPrototype> Prototype(const std::string& name) {
        return {Course.Find(name + "|EntityPrototype")};
    }

    struct BodyCourse : TestCourse {
        Lockstep::AssetGuid Find(const std::string& name) const {
            return FindBattleAsset(Assets, name)->Guid;
        }
    } Course;
};

TEST_F(BodyTest, IsPushedFromWaypointToWaypoint) {
    ItemPhysialMove mover{};
    mover.power = 100;
    mover.lockX = true;
    mover.pos = Course->Heap().AllocateList<FixedVector3>();
    // The list lives in the heap of the frame. The component that Make stores refers to the same
    // list, which is why the change that Init makes shows up here.
    const auto waypoints = Course->Heap().Resolve(mover.pos);
    waypoints.Add(At(0.3f, 5, 0.3f));  // so near that it counts as reached
    waypoints.Add({3, 0, 4});
    const EntityRef stone = Make({1, 2, 3}, 10, mover);
    auto& item = Course->Get<ItemPhysialMove>(stone);
    const auto update = [&] { ItemRules::Update(*Course, item, stone); };

    update();
    EXPECT_EQ(item.index, 0) << "nobody has set it up";
    ItemRules::Init(*Course, item, stone);
    // Init turns waypoints relative to the stone into places in the world: (1, 2, 3) + (3, 0, 4) =
    // (4, 2, 7).
    EXPECT_EQ(waypoints[1], FixedVector3(4, 2, 7));

    BodyOf(stone).Velocity = {1, 1, 1};
    update();
    // Height does not count for reaching a waypoint. The first one is 5 higher than the stone but
    // only about 0.42 away horizontally. Reaching it also stops the stone.
    EXPECT_EQ(item.index, 1);
    EXPECT_EQ(BodyOf(stone).Velocity, FixedVector3::Zero);

    Course.PositionOf(stone).X = 2;
    BodyOf(stone).AddForce({7, 7, 7});
    update();
    // The force points from the shifted place to the waypoint: from x 2, z 3 to x 4, z 7 is (2, 0,
    // 4), hence the ratio of 2. From the locked x of 1 it would be 4 / 3, so the direction is
    // taken before the stone is put back. The earlier force of (7, 7, 7) is replaced, not added
    // to.
    const FixedVector3 force = BodyOf(stone).Force;
    EXPECT_NEAR(force.Length().ToFloat(), 100, 0.1f);
    EXPECT_EQ(force.Y, 0);
    EXPECT_NEAR(force.Z.ToFloat() / force.X.ToFloat(), 2, 0.01f);
    EXPECT_EQ(Course.PositionOf(stone), FixedVector3(1, 2, 3)) << "back to its line";

    Course.PositionOf(stone) = {4, 9, 7};
    item.startRotation = Lockstep::FixedQuaternion::Euler({0, 90, 0});
    ItemRules::ResetPosition(*Course, item, stone);
    EXPECT_EQ(Course->Get<Transform3D>(stone), (Transform3D{{1, 2, 3}, item.startRotation}));

    // The stone is now level with the last waypoint (4, 2, 7) except for its height, which again
    // does not count. At the end of the way the body is switched off and the entity stays, until
    // the callback is set to Die and the next update removes it.
    Course.PositionOf(stone) = {4, 9, 7};
    update();
    update();
    EXPECT_FALSE(BodyOf(stone).IsActive);
    EXPECT_TRUE(Course->Exists(stone));
    item.moveEndCallbackEnum = MoveEndCallbackEnum::Die;
    update();
    EXPECT_FALSE(Course->Exists(stone));
}

// A collision as the physics reports it, with a normal that points away from the other body.
TEST_F(BodyTest, PushesCharactersAndIsPushed) {
    ItemPhysicsBody item{};
    item.ballToRoleRate = 2;
    item.RoleToBallRate = 3;
    item.hitDownSpeed = 4;
    const EntityRef ball = Make({0, 1, 0}, 8, item), hero = Course.Add({0, 0, 2});
    // The ball at z 0 is the first entity and the character at z 2 the other, so the normal points
    // to negative Z.
    const Lockstep::Collision3D collision{ball, hero, -1, 0, {0, 0, -1}, {0, 1, 1}, {0, 1, 1}};
    const auto collide = [&](int ballSpeed) {
        BodyOf(ball).ClearForce();
        BodyOf(hero).ClearForce();
        BodyOf(ball).Velocity = {5, 0, ballSpeed};
        Course->Get<MKcc>(hero).Velocity = {0, 0, -6};
        ItemRules::OnCollision3D(*Course, Course->Get<ItemPhysicsBody>(ball), collision);
    };

    collide(4);
    // The speed along the normal times the mass of the ball times its rate: 4 * 8 * 2 = 64. The
    // character pushes back by its own speed and the other rate.
    EXPECT_NEAR(BodyOf(hero).Force.Z.ToFloat(), 4 * 8 * 2, 0.1f);
    EXPECT_NEAR(BodyOf(ball).Force.Z.ToFloat(), -6 * 35 * 3, 1);
    // The speed of 4 only equals hitDownSpeed, and it has to be exceeded. The last collision with
    // 5 does that.
    EXPECT_FALSE(Course.Is(hero, RoleRules::IsHited)) << "not fast enough";
    collide(5);
    EXPECT_EQ(BodyOf(hero).Force, FixedVector3::Zero) << "once in a tick";
    // A second collision at the same game time is ignored, so the clock has to move on before the
    // next one counts.
    Course->Global().gameTime += Course->DeltaTime();
    collide(5);
    EXPECT_TRUE(Course.Is(hero, RoleRules::IsHited));
}

// The end of a bar hits harder than its middle, and a faster bar hits harder.
TEST_F(BodyTest, TurningPadsThrowAsFastAsTheyHit) {
    const auto strike = [&](int degreesPerSecond, float distance) {
        Course->Global().gameTime = 0;  // the angle depends on the time
        const FixedVector3 middle = {20, 10, 20};
        ItemRotate spin{};
        spin.speed = degreesPerSecond;
        spin.axis = FixedVector3::Up;
        const EntityRef bar = Make(middle, 0, spin);
        Course->Add(bar, bounce{.powVelocity = 1});
        Lockstep::Collider3D shape{};
        shape.Shape = {.Kind = Lockstep::ShapeKind3D::Box, .HalfExtents = {3, 1, Fixed::Half}};
        Course->Add(bar, shape);
        ItemPhysicsBody item{};
        item.bounceRate = 1;
        item.bounceMax = 1000;
        // The bar is half a unit thick to this side and the ball has a radius of a half, so 1.1
        // leaves a gap of 0.1. The bar has to turn into the ball, and does not touch it from the
        // start.
        const EntityRef ball = Make(middle + At(distance, 0, -1.1f), 1, item);
        shape.Shape = {.Kind = Lockstep::ShapeKind3D::Sphere, .Radius = Fixed::Half};
        Course->Add(ball, shape);
        // Without this the ball would fall out of the way before a slow bar arrives.
        BodyOf(ball).GravityScale = 0;
        Course->InitializeSystems();
        for (int i = 0; i < 60 && Course.Raised<EventBounceEvent>() == 0; ++i) Course.Tick();
        // The force is read right after the tick of the bounce. Both entities are then destroyed,
        // so that the next strike meets only its own bar and ball.
        const float force = BodyOf(ball).Force.Length().ToFloat();
        Course->Destroy(bar);
        Course->Destroy(ball);
        Course.Tick();
        return force;
    };
    const float slow = strike(90, 2.5f);
    // The speed of the bar at the point of contact is the distance times the angular speed: 2.5 *
    // pi / 2 is about 3.93, and with a mass of 1 the force is the same.
    EXPECT_NEAR(slow, 2.5 * 3.14159 / 2, 0.2);
    EXPECT_NEAR(strike(180, 2.5f), 2 * slow, 0.8);
    // At distance 1 the bar moves at about 1.57, less than half of 3.93.
    EXPECT_LT(strike(90, 1), slow / 2);
}

TEST_F(BodyTest, IsThrownBackByPadsAndTrampolines) {
    ItemPhysicsBody item{};
    item.bounceRate = 2;
    item.bounceMax = 100;
    const EntityRef ball = Make({}, 4, item);
    // The wall is turned round, which must change nothing.
    const EntityRef wall = Make({3, 0, 0}, 0, bounce{});
    Course.TransformOf(wall).Rotation = Lockstep::FixedQuaternion::Euler({0, 180, 0});
    const Lockstep::Collision3D collision{ball, wall, -1, 0, {-1, 0, 0}, {1, 0, 0}, {1, 0, 0}};
    const auto forceOf = [&](Fixed powBase) {
        // Collisions at the same game time count once, so each call needs a later time.
        Course->Global().gameTime += 1;
        BodyOf(ball).ClearForce();
        Course->Get<bounce>(wall).powBase = powBase;
        ItemRules::OnCollision3D(*Course, Course->Get<ItemPhysicsBody>(ball), collision);
        return BodyOf(ball).Force.X.ToFloat();
    };
    // The base power times bounceRate, divided by the mass: 10 * 2 / 4 = 5, along the normal and
    // away from the wall.
    EXPECT_NEAR(forceOf(10), -10 * 2 / 4, 0.01f);
    // 90 * 2 = 180 is cut to bounceMax before the division, which leaves 100 / 4 = 25.
    EXPECT_NEAR(forceOf(90), -100 / 4, 0.01f);
    EXPECT_EQ(Course.Raised<EventBounceEvent>(), 2);

    ItemTrampoline trampoline{};
    trampoline.normalPower = 20;
    trampoline.axis.isLocal = LocalWorldEnum::World;
    BodyOf(ball).ClearForce();
    ItemRules::OnTriggerEnter3D(*Course, Course->Get<ItemPhysicsBody>(ball),
                                {ball, Make({}, 0, trampoline), -1, 0});
    // The trampoline gives 20 / 4 = 5 upwards. Neither bounceRate nor bounceMax plays a part, or
    // it would be 10.
    EXPECT_EQ(BodyOf(ball).Force, FixedVector3(0, 5, 0));
    BodyOf(ball).ClearForce();
    BodyOf(ball).InverseMass = 0;
    ItemRules::OnTriggerEnter3D(*Course, Course->Get<ItemPhysicsBody>(ball),
                                {ball, Make({}, 0, trampoline), -1, 0});
    EXPECT_EQ(BodyOf(ball).Force, FixedVector3::Zero) << "nothing moves it";
}

TEST_F(BodyTest, LaunchersKeepTheirTimes) {
    ItemLaunchControl item{};
    item.launchBall = Prototype("Ball/Cannonball");
    item.launchDelay = 2;
    item.launchInterval = 3;
    item.launchMinForce = 5;
    item.launchMaxForce = 4;  // no push at all
    item.launchDisappearTime = 1;
    const EntityRef launcher = Make({1, 2, 3}, 1, item);
    ItemRules::Init(*Course, Course->Get<ItemLaunchControl>(launcher), launcher);
    const Fixed start = Course->Global().gameTime;

    std::vector<Fixed> times;
    for (int i = 0; i < 9 * Course.Ticks; ++i) {
        const int before = Course->Count<ItemPhysicsBody>();
        Course.Tick();
        // A rise in the count marks a launch. A ball lives for one second and launches are about
        // three seconds apart, so the loop below sees just the new ball.
        if (Course->Count<ItemPhysicsBody>() <= before) continue;
        times.push_back(Course->Global().gameTime - start);
        for (const auto [ball, body] : Course->Walk<ItemPhysicsBody>()) {
            EXPECT_EQ(Course.PositionOf(ball), FixedVector3(1, 2, 3));
            EXPECT_EQ(BodyOf(ball).Force, FixedVector3::Zero);
            EXPECT_EQ(body->_dieTime, Course->Global().gameTime + 1);
        }
    }
    // A tick is a little shorter than a thirtieth of a second, and the time has to be over.
    const Fixed tick = Course->DeltaTime();
    // The whole ticks that fit into the delay, plus one. As 60 ticks fall slightly short of two
    // seconds, the first ball comes with tick 61, and the later ones follow after 91 ticks each.
    const Fixed first = tick * (Fixed(2) / tick).ToInt() + tick,
                step = tick * (Fixed(3) / tick).ToInt() + tick;
    EXPECT_EQ(times, std::vector({first, first + step, first + step * 2}));
    EXPECT_EQ(Course->Count<ItemPhysicsBody>(), 1);
}

// Faulty spawners must not disturb others, and each logs one line.
TEST_F(BodyTest, FaultySpawnersRest) {
    const auto boulder = Prototype("Ball/Boulder");
    ItemRollStone sound{};
    sound.stoneEntityPrototype = boulder;
    sound.birthCD = 1;
    sound.itemMove.moves = Course->Heap().AllocateList<OneMove>();
    OneMove leg{};
    leg.position = {1, 0, 0};
    Course->Heap().Resolve(sound.itemMove.moves).Add(leg);

    // The five cases start as copies of one spawner, and each change below breaks one of them in
    // its own way.
    std::vector<std::pair<ItemRollStone, const char*>> cases(5, {sound, "its stones never get away"});
    cases[0].first.stoneEntityPrototype = {};
    cases[0].second = "it has no prototype to spawn";
    cases[1].first.birthCD = 0;
    cases[1].second = "it has no time between two spawns";
    cases[2].first.moveForceEnum = MoveForceEnum::Power;  // without power
    // The fourth one stays as it is: its movement takes no time.
    cases[4].first = ItemRollStone{};
    cases[4].first.stoneEntityPrototype = Prototype("Goods/Apple");  // this prototype has no body
    cases[4].first.birthCD = 1;
    cases[4].first.moveForceEnum = MoveForceEnum::Power;
    cases[4].first.itemPhysialMove.power = 1;
    cases[4].first.itemPhysialMove.pos = Course->Heap().AllocateList<FixedVector3>();
    Course->Heap().Resolve(cases[4].first.itemPhysialMove.pos).Add({1, 0, 0});
    cases[4].second = "it spawns something faulty: no such component";
    for (const auto& [item, message] : cases) Make({}, 1, item);
    const int count = Course->EntityCount();
    Course->InitializeSystems();
    Course.Run(3);
    // Nothing may be left over, not even from the last case, which fails only while it is
    // spawning.
    EXPECT_EQ(Course->EntityCount(), count);
    // Three seconds would be time for several attempts at one per second, so a spawner that kept
    // trying would log more than once. The lines come in the order in which the spawners were
    // made.
    ASSERT_EQ(Course.Lines.size(), cases.size());
    for (std::size_t i = 0; i < cases.size(); ++i)
        EXPECT_NE(Course.Lines[i].find(cases[i].second), std::string::npos) << Course.Lines[i];
}

TEST_F(BodyTest, FollowersMissTheirTarget) {
    const EntityRef target = Make({1, 0, 0}, 1);
    ItemFollow item{};
    item.targetEntity = target;
    const EntityRef follower = Make({1, 0, 5}, 0, item);
    // The distance to the target is taken here, before the target moves: (1, 0, 5) - (1, 0, 0) =
    // (0, 0, 5). It is kept afterwards, so (2, 3, 4) leads to (2, 3, 9).
    Course->InitializeSystems();
    Course.PositionOf(target) = {2, 3, 4};
    Course.Tick();
    EXPECT_EQ(Course.PositionOf(follower), FixedVector3(2, 3, 9));
    EXPECT_EQ(Course.Lines, std::vector<std::string>());
    Course->Destroy(target);
    Course.Tick();
    // Without its target the follower stays where it was and says so in the log.
    EXPECT_EQ(Course.PositionOf(follower), FixedVector3(2, 3, 9));
    EXPECT_EQ(Course.Lines, std::vector{follower.ToString() + "没有Target"});
}

}  // namespace
}  // namespace Simulation::Testing
