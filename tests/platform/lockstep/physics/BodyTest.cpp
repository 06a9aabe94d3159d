/*
 * Lets bodies, characters and moving colliders go through the physics for a number of ticks and
 * checks where they end up. Course provides a map with ground, slopes, steps, walls and a thin
 * floor, and Run advances it by the given ticks. Between the runs, the tests write positions,
 * velocities and forces straight into the live components. Rest is checked by exact equality,
 * motion mostly within tolerances. The expected speeds follow from ticks of 1/30 second.
 */
#include <gtest/gtest.h>

#include "tests/platform/lockstep/physics/Course.h"

namespace Lockstep::Testing {
namespace {

std::string Text(const FixedVector3& vector) {
    return "(" + std::to_string(vector.X.ToFloat()) + ", " + std::to_string(vector.Y.ToFloat()) + ", " +
           std::to_string(vector.Z.ToFloat()) + ")";
}

TEST(Body, EverythingComesToRest) {
    const Shape3D cube = Course::Box({Fixed::Half, Fixed::Half, Fixed::Half});
    const Shape3D board = Course::Box({1, Fixed(1) / 10, 2});
    const Shape3D ball = Course::Sphere(Fixed::Half);
    const Shape3D pill = Course::Capsule(Fixed(1) / 4, 2);
    struct Case {
        const char* Name;
        Shape3D Shape;
        FixedVector3 Position;
        FixedVector3 Rotation;
    };
    const Case cases[] = {
        {"cube", cube, {-10, 3, 0}, {}},
        {"cube on its corner", cube, {-10, 3, 0}, {30, 20, 40}},
        {"cube on a slope", cube, {20, 4, 0}, {0, 0, 20}},
        {"board", board, {-10, 2, 0}, {0, 0, 50}},
        {"board on steps", board, {-10, 4, 21}, {}},
        {"ball", ball, {-10, 5, 0}, {}},
        {"pill", pill, {-10, 3, 0}, {80, 0, 0}},
        {"pill on its end", pill, {-10, 3, 0}, {0, 0, 3}},
        {"ball on a thin floor", ball, {-10, 12, -40}, {}},
        {"cube at a wall", cube, {-19, 3, 0}, {0, 45, 0}},
    };
    for (const Case& test : cases) {
        Course course;
        const EntityRef entity = course.AddBody(test.Shape, test.Position, test.Rotation);
        course.Run(240);
        // This has to be a copy, because TransformOf gives access to the live transform, which
        // would always equal itself.
        const Transform3D before = course.TransformOf(entity);
        course.Run(30);
        // Position and rotation must match to the last bit: a body that still creeps by one step
        // after eight seconds is not at rest.
        EXPECT_EQ(course.TransformOf(entity), before)
            << test.Name << " " << Text(before.Position) << " " << Text(course.PositionOf(entity)) << " "
            << Text(before.Rotation.EulerAngles());
    }
}

TEST(Body, ATowerStands) {
    Course course;
    const Shape3D cube = Course::Box(FixedVector3::One * Fixed::Half);
    std::vector<EntityRef> tower;
    // The cubes are one unit high but start 1.1 apart, so the tower first drops into place: its
    // top starts at 4.9 and settles near 4.5.
    for (int i = 0; i < 5; ++i)
        tower.push_back(course.AddBody(cube, {-10, Fixed(11) / 10 * i + Fixed::Half, 0}));
    course.Run(60);
    const Transform3D top = course.TransformOf(tower.back());
    EXPECT_NEAR(top.Position.Y.ToFloat(), 4.5, 0.05);
    course.Run(90);
    EXPECT_EQ(course.TransformOf(tower.back()), top);
}

TEST(Body, NothingIsFastEnoughForAFloorOrAWall) {
    const Shape3D shapes[] = {Course::Sphere(Fixed(1) / 10), Course::Sphere(Fixed::Half),
                              Course::Capsule(Fixed(1) / 4, 2),
                              Course::Box({Fixed::Half, Fixed(1) / 20, Fixed::Half})};
    for (const Shape3D& shape : shapes) {
        // At 30 ticks a second, a speed of 27 covers 0.9 units in a tick, more than the small ball
        // is wide, and 100000 covers over 3000. Looking only at where a body ends its tick would
        // miss the floor and the wall.
        for (const int speed : {5, 27, 60, 250, 100000}) {
            Course course;
            const EntityRef falling = course.AddBody(shape, {-10, 12, -40});
            const EntityRef flying = course.AddBody(shape, {-10, 3, 0});
            course.BodyOf(falling).Velocity = {0, -speed, 0};
            course.BodyOf(flying).Velocity = {-speed, 0, 0};
            for (int tick = 0; tick < 60; ++tick) {
                course.Run(1);
                EXPECT_GT(course.PositionOf(falling).Y, 10)
                    << speed << " " << Text(course.PositionOf(falling));
                EXPECT_GT(course.PositionOf(flying).X, -20)
                    << speed << " " << Text(course.PositionOf(flying));
            }
        }
    }
}

TEST(Body, BallsRollDownASlopeAndCubesDoNot) {
    Course course;
    const EntityRef ball = course.AddBody(Course::Sphere(Fixed::Half), {62, 4, 0});
    const EntityRef cube =
        course.AddBody(Course::Box(FixedVector3::One * Fixed::Half), {22, 4, 0}, {0, 0, 20});
    course.Run(45);
    const Body3D& rolling = course.BodyOf(ball);
    // Downhill is towards negative X, so the ball turns the positive way about Z. Half its angular
    // velocity is the speed of its surface, as its radius is 0.5.
    EXPECT_LT(rolling.Velocity.X, -4);
    // The ball rolls: its surface moves as fast as its centre.
    EXPECT_NEAR(rolling.AngularVelocity.Z.ToFloat() / 2, rolling.Velocity.Length().ToFloat(), 0.2);
    EXPECT_NEAR(course.PositionOf(cube).X.ToFloat(), 22, 0.1);
}

TEST(Body, APushReachesTheNextOne) {
    Course course;
    const Shape3D ball = Course::Sphere(Fixed::Half);
    const EntityRef first = course.AddBody(ball, {-10, Fixed::Half, 0});
    Body3D_Prototype bouncy;
    // Without any bounce, two balls of equal mass would go on together at about 3, and the first
    // would break its limit of 1 below.
    bouncy.Restitution = 1;
    const EntityRef second = course.AddBody(ball, {-7, Fixed::Half, 0}, {}, bouncy);
    course.BodyOf(first).Velocity = {6, 0, 0};
    course.Run(30);
    EXPECT_GT(course.BodyOf(second).Velocity.X, 2);
    EXPECT_LT(course.BodyOf(first).Velocity.X, 1);
}

TEST(Body, ForcesActByMassTimeAndPoint) {
    Course course;
    Body3D_Prototype heavy;
    heavy.Mass = 4;
    heavy.GravityScale = 0;
    heavy.AngularDamping = 0;
    const EntityRef entity = course.AddBody(Course::Sphere(1), {-10, 10, 0}, {0, 90, 0}, heavy);
    Body3D& body = course.BodyOf(entity);
    EXPECT_EQ(body.Mass(), 4);

    // 120 / 4 is an acceleration of 30, and a tick of 1/30 second turns it into a speed of 1.
    body.AddForce({120, 0, 0});
    course.Run(1);
    EXPECT_NEAR(body.Velocity.X.ToFloat(), 1, 0.001);
    EXPECT_EQ(body.AngularVelocity, FixedVector3::Zero);
    course.Run(1);
    EXPECT_NEAR(body.Velocity.X.ToFloat(), 1, 0.001) << "a force acts once";

    // The body is turned, so its own forward direction is the world's right.
    course->Physics().AddForceAtLocal(entity, {0, 120, 0}, {0, 0, 1});
    course.Run(1);
    EXPECT_NEAR(body.Velocity.Y.ToFloat(), 1, 0.001);
    // The torque is 1 * 120. A solid ball of mass 4 and radius 1 has an inertia of 2/5 * 4 = 1.6,
    // so one tick adds 120 / 1.6 / 30 = 2.5.
    EXPECT_NEAR(body.AngularVelocity.Z.ToFloat(), 2.5, 0.01);
    course->Physics().AddForceAt(entity, {0, 120, 0}, course.PositionOf(entity) - FixedVector3::Right);
    course.Run(1);
    EXPECT_NEAR(body.AngularVelocity.Z.ToFloat(), 0, 0.01);

    // Forces that are added while the physics is switched off are lost.
    const Fixed before = body.Velocity.X;
    course->Disable<PhysicsSystem3D>();
    body.AddForce({12000, 0, 0});
    course.Run(2);
    course->Enable<PhysicsSystem3D>();
    course.Run(1);
    EXPECT_EQ(body.Velocity.X, before);
    // While a body is kinematic, the steps drop its force and also its velocity, so it starts from
    // zero afterwards.
    body.IsKinematic = true;
    body.AddForce({12000, 0, 0});
    course.Run(2);
    body.IsKinematic = false;
    course.Run(1);
    EXPECT_EQ(body.Velocity.X, 0);
}

TEST(Body, APlatformTakesAlongWhatStandsOnIt) {
    Course course;
    // The platform has no body; the test moves it by writing its position. Its top is at 5.5,
    // where the underside of the cube and the feet of the character start.
    const EntityRef platform = course.Add(Course::Box({2, Fixed::Half, 2}), {-10, 5, 0});
    const EntityRef cube = course.AddBody(Course::Box(FixedVector3::One * Fixed::Half), {-10, 6, 0});
    const EntityRef character = course.AddCharacter({-11, Fixed(11) / 2, 0});
    course.Run(60);
    const FixedVector3 place = course.PositionOf(character) - course.PositionOf(platform);
    for (int tick = 0; tick < 90; ++tick) {
        const FixedVector3 step{Fixed(1) / 20, tick < 45 ? Fixed(1) / 20 : -Fixed(1) / 20, 0};
        course.PositionOf(platform) += step;
        // The rules of the game carry characters along, so the physics must not do it again.
        course.PositionOf(character) += step;
        course.Run(1);
        ASSERT_EQ(course.PositionOf(character) - course.PositionOf(platform), place) << tick;
    }
    // Only the physics moves the cube. It may slip by 0.1 over about 4.5 units of sideways travel,
    // and its centre stays one unit above that of the platform.
    const FixedVector3 cubePlace = course.PositionOf(cube) - course.PositionOf(platform);
    EXPECT_NEAR(cubePlace.X.ToFloat(), 0, 0.1);
    EXPECT_NEAR(cubePlace.Y.ToFloat(), 1, 0.02);
}

TEST(Body, ABoardHearsWhoStandsOnItAndFalls) {
    Course course;
    // The boards lie side by side without a gap.
    std::vector<EntityRef> boards;
    // The boards are two units wide and centred at X -10, -8, -6 and Z 0, 2, 4, so number 4 is the
    // middle one at (-8, 5, 2). The character is added tenth and is therefore entity 9.
    for (int i = 0; i < 9; ++i) {
        boards.push_back(course.AddBody(Course::Box({1, Fixed(1) / 10, 1}), {i % 3 * 2 - 10, 5, i / 3 * 2}));
        course.BodyOf(boards[i]).IsKinematic = true;
    }
    course.AddCharacter({-8, Fixed(51) / 10, 2});
    course.Run(1);
    EXPECT_EQ(course.Heard(),
              (std::vector<std::string>{"4 meets 9", "4 touches 9", "9 meets 4", "9 touches 4"}));

    Body3D& body = course.BodyOf(boards[4]);
    body.IsKinematic = false;
    // The push is half a unit off the centre, so the board also tips. Its neighbours are still
    // kinematic and must not be dragged along.
    course->Physics().AddForceAt(boards[4], FixedVector3::One * -20, {-8, Fixed(51) / 10, Fixed(5) / 2});
    course.Run(30);
    EXPECT_LT(course.PositionOf(boards[4]).Y, 3);
    EXPECT_EQ(course.PositionOf(boards[3]), FixedVector3(-10, 5, 2));
}

TEST(Body, AWallThatComesPushesACharacterAhead) {
    Course course;
    const EntityRef wall = course.Add(Course::Box({Fixed::Half, 2, 2}), {-15, 2, 0});
    const EntityRef character = course.AddCharacter({-12, 0, 0});
    for (int tick = 0; tick < 60; ++tick) {
        course.PositionOf(wall).X += Fixed(1) / 10;
        course.Run(1);
        // The two begin to touch at a distance of 0.9, of which 0.5 is half the thickness of the
        // wall. At most 0.05 of overlap may remain after a tick.
        ASSERT_GT(course.PositionOf(character).X - course.PositionOf(wall).X, Fixed(17) / 20) << tick;
    }
    EXPECT_LT(course.PositionOf(character).X, -7);
    EXPECT_EQ(course.PositionOf(character).Y, 0);
    EXPECT_LT(course.PositionOf(character).X - course.PositionOf(wall).X, Fixed(18) / 20)
        << "its rules can feel the wall, by 5 centimetres";
}

TEST(Body, ACrowdStaysOnItsSideOfTheWall) {
    Course course;
    std::vector<EntityRef> crowd;
    // Four rows of eight start half a unit apart, closer than the 0.7 that is asked at the end, so
    // the physics has to spread them.
    for (int i = 0; i < 32; ++i)
        crowd.push_back(course.AddCharacter({Fixed(-18) + Fixed(i % 8) / 2, 0, Fixed(i / 8) / 2}));
    const auto isApart = [&](EntityRef one, EntityRef other) {
        return FixedVector3::Distance(course.PositionOf(one), course.PositionOf(other)) > Fixed(7) / 10;
    };
    for (int tick = 0; tick < 120; ++tick) {
        // A step of 0.2 from just above -19 ends at about -19.2 at worst, so the crowd may press a
        // character only 0.1 further.
        for (const EntityRef character : crowd)
            if (course.PositionOf(character).X > -19) course.PositionOf(character).X -= Fixed(1) / 5;
        course.Run(1);
        for (const EntityRef character : crowd)
            ASSERT_GT(course.PositionOf(character).X, Fixed(-193) / 10) << tick;
    }
    // Without forces, all characters stand still, each in its own place.
    course.Run(90);
    std::vector<FixedVector3> places;
    for (const EntityRef character : crowd) places.push_back(course.PositionOf(character));
    course.Run(30);
    for (std::size_t i = 0; i < crowd.size(); ++i) {
        EXPECT_EQ(course.PositionOf(crowd[i]), places[i]) << i;
        for (std::size_t j = 0; j < i; ++j) EXPECT_TRUE(isApart(crowd[i], crowd[j])) << i << " " << j;
    }
}

}  // namespace
}  // namespace Lockstep::Testing
