/*
 * Checks vectors, quaternions and transforms against results that can be worked out by hand, and
 * by going there and back with pseudo-random input. Where a few steps of rounding are allowed,
 * vectors are compared by their distance in raw steps of 1/65536 and rotations by the angle
 * between them. Exact equality is asked where a result has one right rounding or a degenerate
 * input has a fixed answer.
 */
#include <random>

#include "platform/lockstep/numbers/FixedVector2.h"
#include "platform/lockstep/numbers/Transform3D.h"

namespace Lockstep {
namespace {

constexpr Fixed Raw(std::int64_t raw) {
    return Fixed::FromRaw(raw);
}

// The distance between two vectors, in the smallest steps of a Fixed.
std::int64_t Apart(const FixedVector3& a, const FixedVector3& b) {
    return (a - b).Length().Raw;
}

TEST(FixedVector, LengthsAndDirectionsKeepTheirDigitsAtEverySize) {
    EXPECT_EQ((FixedVector3{3, 4, 12}.Length()), Fixed(13));
    // Squared as Fixed, 3 and 4 steps would vanish below the smallest step, so the squares must
    // keep all their digits.
    EXPECT_EQ((FixedVector3{Raw(3), Raw(4), Raw(0)}.Length()), Raw(5));
    EXPECT_NEAR((FixedVector3{3000000, 0, 4000000}.Length().ToFloat()), 5000000, 1);
    EXPECT_EQ((FixedVector3{Raw(3), Raw(0), Raw(-4)}.Normalized()),
              (FixedVector3{Raw(39322), 0, Raw(-52429)}));
    EXPECT_EQ((FixedVector3{3000000, 0, 4000000}.Normalized()), (FixedVector3{Raw(39322), 0, Raw(52429)}));
    EXPECT_EQ(FixedVector3::Zero.Normalized(), FixedVector3::Zero);
    const Fixed end = Fixed::MinValue;
    // MinValue has no positive counterpart in 64 signed bits, so its size cannot be taken by
    // simply negating it.
    EXPECT_EQ((FixedVector3{end, end, end}.Normalized()), (FixedVector3{1, 1, 1}.Normalized() * -1));
}

TEST(FixedVector, ProjectsOnLinesAndPlanesOfAnyLength) {
    const FixedVector3 vector(3, 5, -7);
    EXPECT_LE(Apart(FixedVector3::Project(vector, {0, 0, 9}), {0, 0, -7}), 1);
    EXPECT_LE(Apart(FixedVector3::ProjectOnPlane(vector, {0, Raw(2), 0}), vector.Horizontal()), 1);
    EXPECT_EQ(FixedVector3::Project(vector, FixedVector3::Zero), FixedVector3::Zero);
}

TEST(FixedVector, AnglesAreExactNearTheirEnds) {
    // The cosine of a small angle is so near 1 that 16 fraction bits cannot tell it from 1, so an
    // angle taken from the dot product alone would fail below.
    const FixedVector3 ahead(0, 0, 1000);
    EXPECT_EQ(FixedVector3::Angle(ahead, {0, 0, 3}), Fixed(0));
    EXPECT_EQ(FixedVector3::Angle(ahead, {0, 0, -3}), Fixed(180));
    EXPECT_EQ(FixedVector3::Angle(ahead, {7, 0, 0}), Fixed(90));
    // A slope of 1 in 10,000 is 0.00573 degrees.
    EXPECT_NEAR(static_cast<double>(FixedVector3::Angle(ahead, {1, 0, 10000}).Raw), 375.5, 1);
    EXPECT_NEAR(static_cast<double>(FixedVector3::Angle(ahead, {1, 0, -10000}).Raw), 180 * 65536 - 375.5, 1);
    EXPECT_EQ(FixedVector3::SignedAngle(ahead, {1, 0, 0}, FixedVector3::Up), Fixed(90));
    EXPECT_EQ(FixedVector3::SignedAngle(ahead, {-1, 0, 0}, FixedVector3::Up), Fixed(-90));
    EXPECT_EQ(FixedVector2::SignedAngle({1, 0}, {0, -2}), Fixed(-90));
    EXPECT_EQ(FixedVector3::Angle(ahead, FixedVector3::Zero), Fixed(0));
}

TEST(FixedQuaternion, TurnsTheRightWay) {
    const FixedQuaternion yaw = FixedQuaternion::Euler({0, 90, 0});
    EXPECT_LE(Apart(yaw * FixedVector3::Forward, FixedVector3::Right), 3);
    EXPECT_EQ(yaw, FixedQuaternion::AngleAxis(90, {0, 5, 0}));
    // Whole turns make no difference. Half the angle enters a quaternion, so 720 degrees also keep
    // the signs of its parts, where 360 would flip them.
    EXPECT_EQ(yaw, FixedQuaternion::AngleAxis(90 - 720, {0, 5, 0}));
    const FixedQuaternion pitch = FixedQuaternion::Euler({90, 0, 0});
    EXPECT_LE(Apart(pitch * FixedVector3::Forward, -FixedVector3::Up), 3);
    EXPECT_LE(Apart((yaw * pitch) * FixedVector3::Forward, yaw * (pitch * FixedVector3::Forward)), 4);
    const FixedQuaternion all = FixedQuaternion::Euler({30, 50, 70});
    // The roll about Z acts first, then the pitch about X and last the yaw about Y, because a
    // product applies its right side first.
    const FixedQuaternion steps = FixedQuaternion::Euler({0, 50, 0}) * FixedQuaternion::Euler({30, 0, 0}) *
                                  FixedQuaternion::Euler({0, 0, 70});
    EXPECT_LE(FixedQuaternion::Angle(all, steps).ToFloat(), 0.01f);
    EXPECT_EQ(FixedQuaternion::AngleAxis(90, FixedVector3::Zero), FixedQuaternion::Identity);
}

TEST(FixedQuaternion, GivesBackAnglesAndDirections) {
    std::mt19937 random(1);
    // For an end of 2, the remainder is 0 to 4 and the result -2 to 2. The subtraction is
    // unsigned, and the cast to int brings the sign back.
    const auto next = [&random](int end) { return Fixed(static_cast<int>(random() % (2 * end + 1)) - end); };
    for (int round = 0; round < 3000; ++round) {
        const FixedVector3 angles(next(90), next(180), next(180));
        const FixedQuaternion rotation = FixedQuaternion::Euler(angles);
        // Compares rotations, not angles: at a pitch of 90 degrees, many pairs of yaw and roll
        // describe the same rotation.
        const float error =
            FixedQuaternion::Angle(FixedQuaternion::Euler(rotation.EulerAngles()), rotation).ToFloat();
        ASSERT_LE(error, 0.05f) << angles.X.ToInt() << " " << angles.Y.ToInt() << " " << angles.Z.ToInt();

        const FixedVector3 forward(next(10), next(10), next(10));
        const FixedVector3 up(next(2), next(2), next(2));
        if (forward == FixedVector3::Zero) continue;
        const FixedQuaternion look = FixedQuaternion::LookRotation(forward, up);
        ASSERT_LE(Apart(look * FixedVector3::Forward, forward.Normalized()), 8);
        // The hint may be zero or parallel to the direction. The product is then about zero, and
        // rounding may take it slightly below.
        ASSERT_GE(FixedVector3::Dot(look * FixedVector3::Up, up), Raw(-16));
    }
    EXPECT_EQ(FixedQuaternion::LookRotation({0, 0, 0}), FixedQuaternion::Identity);
    EXPECT_LE(Apart(FixedQuaternion::LookRotation({0, 1, 0}) * FixedVector3::Up, -FixedVector3::Forward), 3);
}

TEST(FixedQuaternion, MixesAlongTheShorterWay) {
    const FixedQuaternion from = FixedQuaternion::Euler({0, 170, 0});
    const FixedQuaternion to = FixedQuaternion::Euler({0, -150, 0});
    EXPECT_EQ(FixedQuaternion::Angle(from, to).ToInt(), 40);
    const auto yaw = [](const FixedQuaternion& rotation) { return rotation.EulerAngles().Y.ToFloat(); };
    // A quarter of the 40 degrees leads from 170 to 180; a factor of 2 goes on to 250, which is
    // -110.
    EXPECT_NEAR(yaw(FixedQuaternion::SlerpUnclamped(from, to, Fixed::FromFloat(0.25f))), 180, 0.01);
    EXPECT_NEAR(yaw(FixedQuaternion::SlerpUnclamped(from, to, 2)), -110, 0.01);
    EXPECT_NEAR(yaw(FixedQuaternion::LerpUnclamped(from, to, Fixed::Half)), -170, 0.01);
    EXPECT_EQ(FixedQuaternion::SlerpUnclamped(from, from, Fixed::Half), from);
}

TEST(FixedQuaternion, SmallTurnsAddUp) {
    // A platform that turns by one degree in each tick has made five full turns after a minute.
    const FixedQuaternion step = FixedQuaternion::Euler({0, 1, 0});
    FixedQuaternion rotation = FixedQuaternion::Identity;
    // Normalising in each tick keeps rounding errors in the length from adding up.
    for (int tick = 0; tick < 1800; ++tick) rotation = (step * rotation).Normalized();
    EXPECT_LE(FixedQuaternion::Angle(rotation, FixedQuaternion::Identity).ToFloat(), 1.5f);
}

TEST(Transform3D, LeadsPointsThereAndBack) {
    const Transform3D transform{{10, 0, -5}, FixedQuaternion::Euler({0, 90, 0})};
    // The yaw turns (0, 1, 2) into (2, 1, 0), and the position is added after that.
    EXPECT_LE(Apart(transform.ToWorld({0, 1, 2}), {12, 1, -5}), 4);
    EXPECT_LE(Apart(transform.ToLocal({12, 1, -5}), {0, 1, 2}), 4);
    EXPECT_LE(Apart(transform.Forward(), FixedVector3::Right), 3);
}

}  // namespace
}  // namespace Lockstep
