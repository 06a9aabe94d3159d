/*
 * Feeds the physics with shapes, transforms and body values from a seeded generator and requires
 * that it gets through them without writing a message. For each seed, twelve bodies are placed,
 * many of them near one spot of the course, then ticks and queries alternate. Except for one bound
 * on an index, the results of the queries are not checked.
 */
#include <gtest/gtest.h>
#include <random>

#include "tests/platform/lockstep/physics/Course.h"

namespace Lockstep::Testing {
namespace {

// Numbers that rules, other clients and broken maps could contain. Most are sensible, but some use all 64
// bits.
class AnyNumber {
public:
    explicit AnyNumber(int seed) : random_(seed) {}

    std::int64_t Whole() { return static_cast<std::int64_t>(random_()); }
    Fixed Number() {
        const int kind = static_cast<int>(random_() % 16);
        if (kind == 0) return Fixed::FromRaw(Whole());
        if (kind == 1)
            return std::array{Fixed::MaxValue, Fixed::MinValue, Fixed(4096), Fixed(-2048)}[random_() % 4];
        // Shifting by 0 to 63 bits gives numbers of every size and keeps the sign.
        if (kind < 4) return Fixed::FromRaw(Whole() >> (random_() % 64));
        return Fixed::FromRaw(Whole() >> 45);  // between -4 and 4
    }
    FixedVector3 Vector() { return {Number(), Number(), Number()}; }
    Shape3D Shape() {
        Shape3D shape{};
        // About one shape in 32 gets a kind that may lie outside 1 to 3.
        shape.Kind = static_cast<ShapeKind3D>(random_() % 32 == 0 ? Whole() : 1 + random_() % 3);
        if (random_() % 4 == 0) shape.Offset = Vector();
        shape.HalfExtents = Vector();
        shape.Radius = Number();
        shape.Height = Number();
        return shape;
    }

private:
    std::mt19937_64 random_;
};

TEST(Physics, AnyNumberIsHarmless) {
    for (int seed = 0; seed < 300; ++seed) {
        AnyNumber any(seed);
        Course course;
        for (int i = 0; i < 12; ++i) {
            // Three quarters of the numbers lie between -4 and 4, so many bodies overlap around
            // (-10, 2, 0).
            const EntityRef entity = course.AddBody(any.Shape(), any.Vector() - FixedVector3(10, -2, 0));
            course.TransformOf(entity).Rotation = {any.Number(), any.Number(), any.Number(), any.Number()};
            Body3D& body = course.BodyOf(entity);
            for (FixedVector3* const vector :
                 {&body.Velocity, &body.AngularVelocity, &body.Force, &body.Torque})
                *vector = any.Vector();
            // Each of these is replaced only when an odd number is drawn, so strange and ordinary
            // values meet in one body.
            for (Fixed* const number : {&body.InverseMass, &body.GravityScale, &body.LinearDamping,
                                        &body.AngularDamping, &body.Friction, &body.Restitution})
                if (any.Whole() % 2) *number = any.Number();
            body.IsKinematic = any.Whole() % 4 == 0;
            course->Get<Collider3D>(entity).Layer = static_cast<std::int32_t>(any.Whole());
            course->Get<Collider3D>(entity).IsTrigger = any.Whole() % 8 == 0;
        }
        std::pmr::vector<Hit3D> hits;
        for (int tick = 0; tick < 8; ++tick) {
            course.Run(1);
            course->Physics().Overlap(any.Shape(), any.Vector(), -1, hits);
            const FixedVector3 from = any.Vector();
            const auto hit = course->Physics().CastLine(from, any.Vector(), -1);
            // The cast keeps a negative index from turning into a huge unsigned number in the
            // comparison.
            if (hit) EXPECT_LT(hit->StaticCollider, static_cast<int>(course.Map->StaticColliders.size()));
        }
        EXPECT_EQ(course.Fixture.Lines, std::vector<std::string>()) << seed;
    }
}

}  // namespace
}  // namespace Lockstep::Testing
