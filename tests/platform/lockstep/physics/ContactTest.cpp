/*
 * Checks which contact events are sent, to whom and in what order. Course writes each event down
 * as a line, and Heard returns the lines since its last call and clears them, so a test calls it
 * once in advance to skip older events. In a line, a plain number is an entity in the order of
 * adding, and # marks a collider of the map.
 */
#include <gtest/gtest.h>

#include "tests/platform/lockstep/physics/Course.h"

namespace Lockstep::Testing {
namespace {

using Lines = std::vector<std::string>;

struct ContactTest : testing::Test {
    Course Course;
    Shape3D Cube = Course::Box(FixedVector3::One * Fixed::Half);

    EntityRef AddTrigger(const FixedVector3& position) {
        const EntityRef entity = Course.Add(Cube, position);
        Course->Get<Collider3D>(entity).IsTrigger = true;
        return entity;
    }
};

TEST_F(ContactTest, BodiesMeetOnceAndTouchInEveryTick) {
    // The upper body was added later. It stands on the lower one, which stands on the ground.
    const EntityRef lower = Course.AddBody(Cube, {-10, Fixed::Half, 0});
    const EntityRef upper = Course.AddBody(Cube, {-10, Fixed(3) / 2, 0});
    Course.Run(1);
    // A pair of bodies is reported to both sides, a collider of the map only to the body. The
    // upper cube does not reach the ground and hears nothing of it.
    EXPECT_EQ(Course.Heard(),
              (Lines{"0 meets #0", "0 touches #0", "0 meets 1", "0 touches 1", "1 meets 0", "1 touches 0"}));
    Course.Run(1);
    EXPECT_EQ(Course.Heard(), (Lines{"0 touches #0", "0 touches 1", "1 touches 0"}));

    const Collision3D& last = Course.Signals->Last;
    EXPECT_EQ(last.Entity, upper);
    EXPECT_EQ(last.Other, lower);
    // The normal points from the other body towards the one that is told.
    EXPECT_EQ(last.Normal, FixedVector3::Up);
    EXPECT_NEAR(last.AveragePoint.Y.ToFloat(), 1, 0.01);
    EXPECT_NEAR(last.AveragePoint.X.ToFloat(), -10, 0.01);

    // A body that leaves and returns meets the other one again. Without a physics step there are no events.
    Course.PositionOf(upper).Y += 5;
    Course.Run(1);
    EXPECT_EQ(Course.Heard(), Lines{"0 touches #0"});
    Course.PositionOf(upper).Y = Fixed(3) / 2;
    // Contacts are remembered while the physics is off: afterwards the ground is only touched, not
    // met. The upper body is met anew, since it was away in the last step that ran.
    Course->Disable<PhysicsSystem3D>();
    Course.Run(1);
    EXPECT_EQ(Course.Heard(), Lines());
    Course->Enable<PhysicsSystem3D>();
    Course.Run(1);
    EXPECT_EQ(Course.Heard(),
              (Lines{"0 touches #0", "0 meets 1", "0 touches 1", "1 meets 0", "1 touches 0"}));
}

TEST_F(ContactTest, TriggersTellWhoComesStaysAndGoes) {
    const EntityRef trigger = AddTrigger({-10, Fixed::Half, 0});
    const EntityRef body = Course.AddBody(Cube, {-10, Fixed::Half, Fixed::Half});
    Course.BodyOf(body).IsKinematic = true;
    Course.Run(1);
    EXPECT_EQ(Course.Heard(), (Lines{"1 enters 0", "1 is in 0"}));
    Course.Run(1);
    EXPECT_EQ(Course.Heard(), Lines{"1 is in 0"});
    Course->Get<Collider3D>(trigger).IsDisabled = true;
    Course.Run(1);
    EXPECT_EQ(Course.Heard(), Lines{"1 leaves 0"});

    Course->Get<Collider3D>(trigger).IsDisabled = false;
    Course.Run(1);
    Course.Heard();
    // A destroyed trigger sends no leaving event, unlike a disabled one.
    Course->Destroy(trigger);
    Course.Run(1);
    EXPECT_EQ(Course.Heard(), Lines());
}

TEST_F(ContactTest, WhoeverIsDestroyedHearsNothingMore) {
    const EntityRef lower = Course.AddBody(Cube, {-10, Fixed::Half, 0});
    Course.AddBody(Cube, {-10, Fixed(3) / 2, 0});
    Course.Signals->Reaction = [&](FrameBase& frame, const std::string& line) {
        // Destroys the body from within its own event. The four lines between 0 and 1 that would
        // follow are dropped, those for the upper body too.
        if (line == "0 touches #0") frame.Destroy(lower);
    };
    Course.Run(1);
    EXPECT_EQ(Course.Heard(), (Lines{"0 meets #0", "0 touches #0"}));
}

TEST_F(ContactTest, LayersThatDoNotCollidePassThroughEachOther) {
    Course.Fixture.Simulation.Layers = {"Default", "ghost", "ground"};
    Course.Fixture.Simulation.Collisions = {{"Default", {"Default", "ground", "nowhere"}}};
    // Make has to follow the settings, since it reads them. The ghost layer is in no list, so its
    // body passes even the ground; the unknown name is reported, and the other names still count.
    Course.Fixture.Make();
    EXPECT_EQ(Course.Fixture.Lines, Lines{"there is no layer \"nowhere\" that could collide"});
    const EntityRef ghost = Course.AddBody(Cube, {-10, 2, 0});
    const EntityRef solid = Course.AddBody(Cube, {-5, 2, 0});
    Course->Get<Collider3D>(ghost).Layer = 1;
    Course.Run(60);
    EXPECT_LT(Course.PositionOf(ghost).Y, -5);
    EXPECT_GT(Course.PositionOf(solid).Y, 0);
}

TEST_F(ContactTest, ASnapshotRemembersWhoTouchedWhom) {
    AddTrigger({-10, Fixed::Half, 0});
    for (int i = 0; i < 20; ++i)
        Course.AddBody(i % 2 ? Cube : Course::Sphere(Fixed::Half), {-10, i + 1, Fixed(i) / 8});
    Course.Run(40);
    std::vector<std::uint8_t> snapshot;
    Course->Snapshot(snapshot);
    Testing::Course late;
    late->Load(snapshot);
    // Drops the lines from before the snapshot, which the late course never heard. If the snapshot
    // lacked the touching pairs, that course would now hear them meet again.
    Course.Heard();
    for (int tick = 0; tick < 60; ++tick) {
        Course.Run(1);
        late.Run(1);
        ASSERT_EQ(late.Heard(), Course.Heard()) << tick;
        ASSERT_EQ(late->Checksum(), Course->Checksum()) << tick;
    }
}

}  // namespace
}  // namespace Lockstep::Testing
