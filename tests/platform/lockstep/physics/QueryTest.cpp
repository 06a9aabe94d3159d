#include <gtest/gtest.h>

#include "tests/platform/lockstep/physics/Course.h"

namespace Lockstep::Testing {
namespace {

constexpr int All = -1;
constexpr Fixed Tenth = Fixed(1) / 10;

struct QueryTest : testing::Test {
    Course Course;
    // The shape with which characters walk. Its position is at the feet, and its lower end has a radius of
    // 0.4.
    Shape3D Feet = [] {
        Shape3D shape = Course::Capsule(Fixed(2) / 5, Fixed(9) / 5);
        shape.Offset = {0, Fixed(9) / 10, 0};
        return shape;
    }();
    std::pmr::vector<Hit3D> Hits;

    const std::pmr::vector<Hit3D>& Overlap(const FixedVector3& position, int layers = All) {
        Course->Physics().Overlap(Feet, position, layers, Hits);
        return Hits;
    }
    std::string Who() const {
        std::string all;
        for (const Hit3D& hit : Hits)
            all += (all.empty() ? "" : " ") + (hit.IsStatic() ? "#" + std::to_string(hit.StaticCollider)
                                                              : std::to_string(hit.Entity.Index));
        return all;
    }
};

TEST_F(QueryTest, AnOverlapTellsPointNormalAndDepth) {
    // On flat ground the result is exact to the last bit, because the character controller depends on it.
    const Fixed deep = Fixed::FromRaw(66);
    ASSERT_EQ(Overlap({-10, -deep, 0}).size(), 1u);
    EXPECT_EQ(Hits[0].StaticCollider, Course::Ground);
    EXPECT_EQ(Hits[0].Entity, EntityRef());
    EXPECT_EQ(Hits[0].Point, FixedVector3(-10, 0, 0));
    EXPECT_EQ(Hits[0].Normal, FixedVector3::Up);
    EXPECT_EQ(Hits[0].Penetration, deep);
    EXPECT_EQ(Overlap({-10, 0, 0}).size(), 1u) << "to touch is enough";
    EXPECT_EQ(Overlap({-10, Fixed::FromRaw(1), 0}).size(), 0u);

    // A wall is touched at the middle of the body, not at the feet.
    ASSERT_EQ(Overlap({Fixed(-192) / 10, 1, 0}).size(), 1u);
    EXPECT_EQ(Hits[0].StaticCollider, Course::Wall);
    EXPECT_EQ(Hits[0].Normal, FixedVector3::Right);
    EXPECT_NEAR(Hits[0].Penetration.ToFloat(), 0.1, 0.001);
    EXPECT_NEAR(Hits[0].Point.X.ToFloat(), -19.5, 0.001);
    EXPECT_NEAR(Hits[0].Point.Y.ToFloat(), 1.9, 0.001);

    // Even deep in the ground, the way out leads up.
    ASSERT_EQ(Overlap({-10, Fixed(-3) / 5, 0}).size(), 1u);
    EXPECT_EQ(Hits[0].Normal, FixedVector3::Up);
    EXPECT_EQ(Hits[0].Point.Y, 0);

    // On a slope of 20 degrees, the shape touches the ground beside its feet.
    ASSERT_EQ(Overlap({20, 1, 0}).size(), 1u);
    EXPECT_NEAR(FixedVector3::Angle(Hits[0].Normal, FixedVector3::Up).ToFloat(), 20, 0.01);
    EXPECT_GT(Hits[0].Point.X, 20);
}

TEST_F(QueryTest, TheyComeInTheirOrderAndSwitchedAsTheyAreNow) {
    std::vector<EntityRef> entities;
    for (int i = 0; i < 3; ++i)
        entities.push_back(Course.AddBody(Course::Sphere(1), {Fixed(-10) + Tenth * (3 - i), Fixed::Half, 0}));
    for (const EntityRef entity : entities) Course.BodyOf(entity).IsKinematic = true;
    Course->Get<Collider3D>(entities[1]).Layer = 3;
    Course.Run(1);
    Overlap({-10, -Tenth, 0});
    EXPECT_EQ(Who(), "#0 0 1 2");
    Overlap({-10, -Tenth, 0}, 1 << 3);
    EXPECT_EQ(Who(), "1");

    // Queries find bodies where the last step left them, even if they were moved since.
    Course.PositionOf(entities[0]).X = 0;
    Course->Get<Collider3D>(entities[1]).IsDisabled = true;
    Course->Get<Collider3D>(entities[2]).IsTrigger = true;
    const EntityRef late = Course.Add(Course::Sphere(1), {-30, 0, 0});
    Course.PositionOf(late).X = -10;
    Overlap({-10, -Tenth, 0});
    EXPECT_EQ(Who(), "#0 0 2 3");
    EXPECT_EQ(Hits[2].IsTrigger, 1);
    Course->Destroy(entities[0]);
    Overlap({-10, -Tenth, 0});
    EXPECT_EQ(Who(), "#0 2 3");

    // The same holds while the physics is switched off, and in a copy of the frame.
    Course->Disable<PhysicsSystem3D>();
    Course.PositionOf(entities[2]).X = 0;
    Course.Run(2);
    Overlap({-10, -Tenth, 0});
    EXPECT_EQ(Who(), "#0 2 3");
    const std::pmr::vector<Hit3D> before = Hits;
    Testing::Course copy;
    copy->CopyFrom(*Course);
    copy->Physics().Overlap(Feet, {-10, -Tenth, 0}, All, Hits);
    ASSERT_EQ(Hits.size(), before.size());
    EXPECT_EQ(std::memcmp(Hits.data(), before.data(), Hits.size() * sizeof(Hit3D)), 0);
}

TEST_F(QueryTest, AColliderInPlaceOfAnotherIsFoundOnce) {
    const EntityRef ball = Course.Add(Course::Sphere(1), {-10, 0, 0});
    Course.Run(1);
    const Collider3D collider = Course->Get<Collider3D>(ball);
    Course->Remove<Collider3D>(ball);
    Course->Set(ball, collider);
    Overlap({-10, -Tenth, 0});
    EXPECT_EQ(Who(), "#0 0");
    Course.Run(1);
    Overlap({-10, -Tenth, 0});
    EXPECT_EQ(Who(), "#0 0");
}

TEST_F(QueryTest, ALineEndsAtTheFirstSolidThing) {
    const Physics3D& physics = Course->Physics();
    const auto height = [&](const FixedVector3& from, Fixed length) {
        const auto hit = physics.CastLine(from, from - FixedVector3::Up * length, All);
        return hit ? hit->Point.Y.ToFloat() : -1000;
    };
    EXPECT_EQ(height({-10, Tenth, 0}, Tenth * 2), 0);
    EXPECT_EQ(height({-10, Tenth, 0}, Tenth / 2), -1000);
    EXPECT_EQ(height({-10, -1, 0}, 1), -1000) << "it begins in the ground";
    EXPECT_NEAR(height({-10, 20, -40}, 30), 10.01, 0.001);
    EXPECT_NEAR(height({20, 20, 0}, 30), 1.0642, 0.001);

    const EntityRef ball = Course.Add(Course::Sphere(1), {-10, 5, 0});
    const EntityRef pill = Course.Add(Course::Capsule(1, 6), {-5, 5, 0}, {0, 0, 90});
    EXPECT_NEAR(height({-10, 20, 0}, 30), 6, 0.001);
    EXPECT_NEAR(height({Fixed(-19) / 2, 20, 0}, 30), 5.866, 0.001);
    EXPECT_NEAR(height({-4, 20, 0}, 30), 6, 0.001);
    EXPECT_EQ(height({-10, 5, 0}, 30), 0) << "it begins in the ball";
    const auto hit = physics.CastLine({-1, 5, 0}, {-15, 5, 0}, All);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->Entity, pill);
    EXPECT_NEAR(hit->Point.X.ToFloat(), -2, 0.001);
    EXPECT_EQ(hit->Normal, FixedVector3::Right);
    Course->Get<Collider3D>(ball).IsTrigger = true;
    EXPECT_EQ(height({-10, 20, 0}, 30), 0);
    EXPECT_FALSE(physics.CastLine({-10, 20, 0}, {-10, -20, 0}, 0));
}

}  // namespace
}  // namespace Lockstep::Testing
