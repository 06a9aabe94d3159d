/*
 * Checks vectors, quaternions, matrices and curves against results worked out by hand and against
 * each other: a quaternion and its matrix must turn a vector alike, and an inverse must undo its
 * transform. In a product of matrices the left one acts first, which decides the expected values
 * throughout. The curve tests build their keys out of order, since the collection sorts them by
 * position.
 */
#include <array>
#include <limits>
#include <numbers>

#include "base/geometry/Matrix.h"
#include "base/geometry/Plane.h"
#include "base/geometry/curves/Curve.h"

namespace Varnis::Geometry {
namespace {

constexpr float NaN = std::numeric_limits<float>::quiet_NaN();
constexpr float Pi = std::numbers::pi_v<float>;

// NaN fails here too, because no comparison with it is true.
void ExpectNear(const Vector3& a, const Vector3& b) {
    EXPECT_LT(Vector3::Distance(a, b), 1e-5f) << a.ToString() << " " << b.ToString();
}

TEST(Vector, FunctionsTreatEdgesAsTheyPromise) {
    // A NaN in the first vector gives way to the number in the second, unlike in CMath::Min and
    // CMath::Max.
    EXPECT_EQ(Vector2::Max({NaN, 1}, {2, 0}), Vector2(2, 1));
    EXPECT_EQ(Vector2::Min({NaN, 1}, {2, 0}), Vector2(2, 0));
    // Where the limits are crossed, the lower one wins.
    EXPECT_EQ(Vector3::Clamp(Vector3(5), Vector3(10), Vector3(0)), Vector3(10));
    // Lerp goes on beyond 1, so an amount of 2 gives 1 + 2 * 1 = 3. SmoothStep limits the amount
    // to 1 and ends at its second value.
    EXPECT_EQ(Vector3::Lerp({1, 2, 3}, {2, 4, 6}, 2), Vector3(3, 6, 9));
    EXPECT_EQ(Vector4::SmoothStep(Vector4(1), Vector4(3), 1.5f), Vector4(3));
    // At 1 the end value comes back exactly. In a sum with terms near 1e30, the 3 could be lost.
    EXPECT_EQ(Vector4::Hermite(Vector4(1), Vector4(1e30f), Vector4(3), Vector4(7), 1), Vector4(3));
    EXPECT_EQ(Vector2::CatmullRom({0, 0}, {1, 2}, {2, 4}, {3, 6}, 0.5f), Vector2(1.5f, 3));
    EXPECT_EQ(Vector2::Reflect({1, -1}, Vector2::UnitY), Vector2::One);
    EXPECT_TRUE(Vector3::Normalize(Vector3::Zero).IsNaN());
    // The range excludes -Pi and includes Pi, so both ends give the same angle.
    EXPECT_EQ(MathHelper::WrapAngle(MathHelper::Pi), MathHelper::Pi);
    EXPECT_EQ(MathHelper::WrapAngle(-MathHelper::Pi), MathHelper::Pi);
    EXPECT_NEAR(MathHelper::WrapAngle(1.5f * Pi), -Pi / 2, 1e-6f);
    // INT32_MIN has a single bit set, but a negative number is no power of two.
    EXPECT_TRUE(MathHelper::IsNullOrNaN(std::nullopt) && !MathHelper::IsPowerOfTwo(INT32_MIN));

    EXPECT_EQ(Vector3(1, 2.5f, -3).ToString(), "{X:1 Y:2.5 Z:-3}");
    EXPECT_EQ(Vector3(0.4f, 0.4f, 0).GetHashCode(), 0);
    // 0 and -0 are equal, so they must hash alike although their bits differ.
    EXPECT_EQ(Vector2(0.0f, -0.0f).GetHashCode(), 0);
    Vector3 both(1, 2, 3);
    // The result overwrites an input. If Y were written before Z is computed, Z would become -3
    // instead of -2.
    Vector3::Cross(both, Vector3::UnitX, both);
    EXPECT_EQ(both, Vector3(0, 3, -2));
}

TEST(Vector, ArraysAreCheckedBeforeTheyAreWritten) {
    const std::array<Vector3, 4> source{Vector3::One, Vector3::One, Vector3::One, Vector3::One};
    std::array<Vector3, 3> destination{};
    const Matrix move = Matrix::CreateTranslation(1, 0, 0);
    // Gives the message of the exception, or an empty string if the call succeeds.
    const auto error = [&](std::int32_t from, std::int32_t to, std::int32_t length) -> std::string {
        try {
            Vector3::Transform(source, from, move, destination, to, length);
        } catch (const std::exception& exception) {
            return exception.what();
        }
        return "";
    };
    EXPECT_EQ(error(2, 0, 3), "Source array length is lesser than sourceIndex + length");
    EXPECT_EQ(error(0, 1, 3), "Destination array length is lesser than destinationIndex + length");
    // In 32 bits this sum would wrap to -2 and pass the check, so it must be computed in a wider
    // type or by subtraction.
    EXPECT_EQ(error(INT32_MAX, 0, INT32_MAX), "Source array length is lesser than sourceIndex + length");
    // -1 + 2 fits into the destination, so the negative index needs a check of its own.
    EXPECT_EQ(error(0, -1, 2), "destinationIndex");
    // A negative length means nothing to do, and then the indices do not matter.
    EXPECT_EQ(error(-9, -9, -1), "");
    // None of the failed calls has written anything.
    EXPECT_EQ(destination[0], Vector3::Zero);
    EXPECT_EQ(error(1, 1, 2), "");
    EXPECT_EQ(destination[2], Vector3(2, 1, 1));
    EXPECT_THROW(Vector3::Transform(source, move, destination), std::invalid_argument);
}

TEST(Quaternion, TurnsAsMatricesDo) {
    const Quaternion q = Quaternion::CreateFromYawPitchRoll(0.3f, -1.2f, 2.5f);
    const Vector3 v(1, -2, 3);
    const Matrix m = Matrix::CreateFromQuaternion(q);
    ExpectNear(Vector3::Transform(v, q), Vector3::Transform(v, m));
    // ToMatrix turns the opposite way to CreateFromQuaternion, so it matches the inverse. The two
    // cannot replace each other.
    ExpectNear(Vector3::Transform(v, Quaternion::Inverse(q)), Vector3::Transform(v, q.ToMatrix()));
    EXPECT_EQ(Quaternion::CreateFromYawPitchRoll(0.5f, 0, 0),
              Quaternion::CreateFromAxisAngle(Vector3::UnitY, 0.5f));
    const Quaternion other = Quaternion::CreateFromAxisAngle(Vector3::UnitX, 1);
    // Concatenate applies its first argument first.
    ExpectNear(Vector3::Transform(v, Quaternion::Concatenate(q, other)),
               Vector3::Transform(Vector3::Transform(v, q), other));
    // Rotations for which each of the branches for the diagonal of the matrix is taken.
    for (const Vector3& axis : {Vector3::UnitX, Vector3::UnitY, Vector3::UnitZ}) {
        const Quaternion half = Quaternion::CreateFromAxisAngle(axis, 3);
        const Quaternion back = Matrix::CreateFromQuaternion(half).Rotation();
        // q and -q are the same rotation, so only the size of the dot product counts.
        EXPECT_NEAR(std::abs(Quaternion::Dot(half, back)), 1, 1e-6f);
    }
    // As both ends are the same rotation, the way between them must not leave it.
    EXPECT_NEAR(std::abs(Quaternion::Dot(Quaternion::Slerp(q, -q, 0.7f), q)), 1, 1e-6f);
    const Quaternion middle = Quaternion::Slerp(Quaternion::Identity, other, 0.25f);
    ExpectNear(middle.Xyz(), Quaternion::CreateFromAxisAngle(Vector3::UnitX, 0.25f).Xyz());
    EXPECT_EQ(Quaternion::Identity.DebugDisplayString(), "Identity");
}

TEST(Matrix, JoinsAndUndoesTransforms) {
    // The translation is scaled as well, because it comes first.
    const Matrix both = Matrix::CreateTranslation(1, 2, 3) * Matrix::CreateScale(2);
    EXPECT_EQ(both.Translation(), Vector3(2, 4, 6));
    ExpectNear(Vector3::Transform(Vector3::UnitX, Matrix::CreateRotationZ(Pi / 2)), Vector3::UnitY);
    const Matrix place = Matrix::CreateScale(2, 3, 4) * Matrix::CreateFromAxisAngle({0.6f, 0, 0.8f}, 1) *
                         Matrix::CreateTranslation(5, 6, 7);
    ExpectNear(Vector3::Transform(Vector3::Transform({1, 2, 3}, place), Matrix::Invert(place)), {1, 2, 3});
    // The scales multiply to 2 * 3 * 4 = 24. Rotation and translation do not change the
    // determinant.
    EXPECT_NEAR(place.Determinant(), 24, 1e-3f);
    Vector3 scale, translation;
    Quaternion rotation;
    EXPECT_TRUE(place.Decompose(scale, rotation, translation));
    ExpectNear(scale, {2, 3, 4});
    ExpectNear(translation, {5, 6, 7});
    ExpectNear(rotation.Xyz(), Quaternion::CreateFromAxisAngle({0.6f, 0, 0.8f}, 1).Xyz());

    Matrix singular = Matrix::Identity;
    singular.M33 = 0;
    // A matrix without an inverse gives NaN in the form that returns a matrix, and false in the
    // form that writes to its second argument.
    EXPECT_TRUE(std::isnan(Matrix::Invert(singular).M11));
    EXPECT_FALSE(Matrix::Invert(singular, singular));
    // A scale of zero flattens an axis, so its rotation cannot be recovered.
    EXPECT_FALSE(Matrix::CreateScale(0, 1, 1).Decompose(scale, rotation, translation));
    // The index is row * 4 + column, so column 4 of row 0 runs on into the next row.
    EXPECT_EQ(both(0, 4), both.M21);
    EXPECT_THROW(both[16], std::out_of_range);
    EXPECT_EQ(Matrix::CreateScale(2).ToString().substr(0, 32), "{M11:2 M12:0 M13:0 M14:0} {M21:0");
}

TEST(Matrix, LooksAndProjects) {
    const Matrix view = Matrix::CreateLookAt({0, 0, 5}, Vector3::Zero, Vector3::Up);
    // The camera looks along its negative Z, so what lies 5 in front of it has Z = -5.
    ExpectNear(Vector3::Transform({1, 2, 0}, view), {1, 2, -5});
    const Matrix lens = Matrix::CreatePerspectiveFieldOfView(Pi / 2, 1, 1, 11);
    // At 90 degrees the view is as wide to each side as it is deep, so this point lies on the
    // right edge of the far plane. Division by W gives X = 1 and depth 1.
    const Vector4 far = Vector4::Transform(Vector3(11, 0, -11), lens);
    ExpectNear(Vector3(far / far.W), {1, 0, 1});
    // A half width of 1 at a near distance of 1 is the same 90 degrees.
    const Matrix same = Matrix::CreatePerspective(2, 2, 1, 11);
    EXPECT_NEAR(same.M11, lens.M11, 1e-6f);
    // The field must be below Pi, and near must be positive and less than far. NaN must be refused
    // as well, though it passes a check such as "near <= 0".
    for (const auto& [field, near, end] :
         {std::array{Pi, 1.0f, 2.0f}, {1, 0, 2}, {1, 2, 2}, {1, 1, -1}, {NaN, 1, 2}, {1, NaN, 2}})
        EXPECT_THROW(Matrix::CreatePerspectiveFieldOfView(field, 1, near, end), std::out_of_range);
    // Transform does not divide by W, so the test divides by M44.
    ExpectNear(Vector3::Transform({1, 5, 2}, Matrix::CreateShadow({0, -1, 0}, {0, 1, 0, 0})) /
                   Matrix::CreateShadow({0, -1, 0}, {0, 1, 0, 0}).M44,
               {1, 0, 2});
    // The normal has length 2, so the plane is Y = 1 only after normalizing. 5 is 4 above it and
    // lands 4 below, at -3.
    ExpectNear(Vector3::Transform({1, 5, 2}, Matrix::CreateReflection({0, 2, 0, -2})), {1, -3, 2});
}

TEST(Curve, FollowsItsKeysAndLoops) {
    Curve curve;
    const auto key = [](float position, float value) { return std::make_shared<CurveKey>(position, value); };
    for (const float position : {1.0f, 0.0f}) curve.Keys.Add(key(position, position * 10));
    // The tangents are zero, so the curve is symmetric and passes the middle at 5.
    EXPECT_EQ(curve.Evaluate(0.5f), 5);
    EXPECT_EQ(curve.Evaluate(7), 10);
    curve.PostLoop = CurveLoopType::Cycle;
    EXPECT_EQ(curve.Evaluate(1.5f), 5);
    curve.PostLoop = CurveLoopType::CycleOffset;
    // Each further round starts where the last one ended: 10 + 5.
    EXPECT_EQ(curve.Evaluate(1.5f), 15);
    curve.PostLoop = CurveLoopType::Oscillate;
    EXPECT_EQ(curve.Evaluate(1.25f), curve.Evaluate(0.75f));
    // Rounding never takes a multiple of the length beyond the last key.
    Curve other;
    other.Keys.Add(key(0.1f, 1));
    other.Keys.Add(key(0.4f, 1));
    other.PreLoop = other.PostLoop = CurveLoopType::Cycle;
    for (int i = -1000; i < 1000; ++i)
        ASSERT_NEAR(other.Evaluate(static_cast<float>(i) * 0.3f + 0.1f), 1, 1e-5f) << i;

    curve.Keys[0]->Continuity = CurveContinuity::Step;
    // A step holds the value of its key until the next key is reached.
    EXPECT_EQ(curve.Evaluate(0.9f), 0);
    EXPECT_EQ(curve.Evaluate(1), 10);
    curve.ComputeTangents(CurveTangent::Smooth);
    // No key lies before the first one, so the whole rise of 10 goes to the outgoing tangent.
    EXPECT_EQ(curve.Keys[0]->TangentOut, 10);
    EXPECT_EQ(curve.Keys[0]->TangentIn, 0);
    EXPECT_THROW(Curve().Evaluate(0), std::out_of_range);

    CurveKeyCollection keys;
    for (const float position : {5.0f, 1.0f, 3.0f}) keys.Add(key(position, 0));
    // Replacing a key sorts again: 1, 3, 5 becomes 3, 4, 5, and the new key stands at 1, not at 0.
    keys.Set(0, key(4, 0));
    EXPECT_EQ(keys[0]->Position, 3);
    EXPECT_EQ(keys.IndexOf(CurveKey(4, 0)), 1);
    // The same key may stand in the collection twice: 3, 4, 5 becomes 4, 5, 5.
    keys.Set(0, keys[2]);
    EXPECT_EQ(keys[0]->Position, 4);
    EXPECT_EQ(keys[1], keys[2]);
    EXPECT_THROW(keys.Add(nullptr), std::invalid_argument);
}

}  // namespace
}  // namespace Varnis::Geometry
