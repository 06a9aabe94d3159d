/*
 * Checks the geometry types as plain values: their layout and constants while compiling, then
 * their conversions, a plane through points, and the planes and corners of a frustum. Sizes are
 * counted in numbers of four bytes, so an extra field, padding or a virtual method in one of these
 * types stops the build.
 */
#include <array>
#include <limits>
#include <type_traits>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/BoundingBox2D.h"
#include "base/geometry/BoundingFrustum.h"
#include "base/geometry/BoundingSphere.h"
#include "base/geometry/Location2D.h"
#include "base/geometry/Matrix.h"
#include "base/geometry/Plane.h"
#include "base/geometry/Quaternion.h"
#include "base/geometry/Ray.h"
#include "base/geometry/Rectangle.h"
#include "base/geometry/Size2D.h"
#include "base/geometry/Vector4.h"

namespace Varnis::Geometry {

// Each type lies in memory as its numbers, without gaps. Its constants are known at compile time.
template <class T, std::size_t Numbers>
constexpr bool IsPlain = std::is_trivially_copyable_v<T> && sizeof(T) == 4 * Numbers;
static_assert(IsPlain<Vector2, 2> && IsPlain<Vector3, 3> && IsPlain<Vector4, 4> && IsPlain<Quaternion, 4>);
static_assert(IsPlain<Matrix, 16> && IsPlain<BoundingBox, 6> && IsPlain<BoundingSphere, 4>);
static_assert(IsPlain<Plane, 4> && IsPlain<Ray, 6> && IsPlain<Rectangle, 4> && IsPlain<RectangleF, 4>);
static_assert(IsPlain<BoundingBox2D, 4> && IsPlain<Size2D, 2> && IsPlain<Size3D, 3>);
static_assert(Matrix::Identity.M33 == 1 && Matrix::Identity.M34 == 0 && Quaternion::Identity.W == 1);

TEST(Values, ConvertIntoEachOther) {
    const Vector4 four(1, 2, 3, 4);
    const Vector3 three = four;
    const Vector2 two = four;
    EXPECT_EQ(three, Vector3(1, 2, 3));
    EXPECT_EQ(two, Vector2(three));
    EXPECT_EQ(Vector3(two), Vector3(1, 2, 0));
    // The missing W becomes 0, not 1.
    EXPECT_EQ(Vector4(three), Vector4(1, 2, 3, 0));

    const Size3D size(1, 2, 3);
    const Location3D location = size;
    EXPECT_EQ(Size3D(location), size);
    EXPECT_EQ(Vector3(size), three);
    // Fractions are cut towards zero and numbers that are too large end at the limit. A plain cast
    // of 1e20 to a 32-bit integer would be undefined.
    EXPECT_EQ(Location3D(Vector3(-1.7f, 2.9f, 1e20f)),
              Location3D(-1, 2, std::numeric_limits<std::int32_t>::max()));
    // The far corner is location plus size: 1 + 1, 2 + 2, 3 + 3.
    EXPECT_EQ(BoundingBox(Location3D(1, 2, 3), size), BoundingBox(1, 2, 3, 2, 4, 6));

    const std::array numbers{5, 6};
    EXPECT_EQ(Size2D(Location2D(numbers)), Size2D(5, 6));
    // Two numbers are too few for three fields.
    EXPECT_THROW(Size3D{numbers}, std::out_of_range);
}

TEST(Values, PlaneThroughThreePoints) {
    // The last number is minus the distance along the normal, so at Z = 2 the sum 1 * 2 - 2 is
    // zero.
    EXPECT_EQ(Plane({0, 0, 2}, {3, 0, 2}, {0, 3, 2}), Plane(0, 0, 1, -2));
}

TEST(Values, FrustumOfTheUnitBox) {
    const BoundingFrustum frustum(Matrix::Identity);
    // Normals point outwards: a point inside, such as Z = 0.5, gives a negative value. Depth runs
    // from 0 to 1.
    EXPECT_EQ(frustum.Near(), Plane(0, 0, -1, 0));
    EXPECT_EQ(frustum.Right(), Plane(1, 0, 0, -1));
    // The near face comes first, then the far one, each going round from (-1, 1).
    const std::array<Vector3, 8> corners{
        {{-1, 1, 0}, {1, 1, 0}, {1, -1, 0}, {-1, -1, 0}, {-1, 1, 1}, {1, 1, 1}, {1, -1, 1}, {-1, -1, 1}}};
    EXPECT_EQ(frustum.GetCorners(), corners);
}

}  // namespace Varnis::Geometry
