#include <array>
#include <limits>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/BoundingBox2D.h"
#include "base/geometry/BoundingFrustum.h"
#include "base/geometry/BoundingSphere.h"
#include "base/geometry/DataUtil.h"
#include "base/geometry/Ray.h"
#include "base/geometry/Rectangle.h"

namespace Varnis::Geometry {
namespace {

using enum ContainmentType;
constexpr BoundingBox Box(0, 0, 0, 10, 10, 10);

TEST(Volume, BoxesKnowInsideFaceAndOutside) {
    EXPECT_EQ(Box.Contains(Vector3(5)), Contains);
    EXPECT_EQ(Box.Contains({0, 5, 5}), Intersects);
    EXPECT_EQ(Box.Contains({11, 5, 5}), Disjoint);
    EXPECT_EQ(Box.Contains(Box), Contains);
    EXPECT_TRUE(Box.Intersects(BoundingBox(10, 0, 0, 20, 1, 1))) << "touching";
    const BoundingSphere corner({0.9f, 0.9f, 0.9f}, 1);
    EXPECT_EQ(Box.Contains(corner), Intersects);
    EXPECT_TRUE(Box.Intersects(corner));
    EXPECT_EQ(Box.Contains(BoundingSphere({-0.8f, -0.8f, -0.8f}, 1)), Disjoint)
        << "near each face, but not the corner";
    EXPECT_EQ(BoundingSphere(Vector3(5), 9).Contains(Box), Contains);
    EXPECT_EQ(Box.Intersects(Plane(0, 1, 0, -10)), PlaneIntersectionType::Intersecting);
    EXPECT_EQ(Box.Intersects(Plane(0, 1, 0, -11)), PlaneIntersectionType::Back);
    EXPECT_EQ(BoundingBox(0, 0, 0, 1, 1, 1).ToString(), "{{Min:{X:0 Y:0 Z:0} Max:{X:1 Y:1 Z:1}}}");
    std::array<Vector3, 7> few;
    EXPECT_THROW(Box.GetCorners(few), std::out_of_range);
    EXPECT_THROW(BoundingBox::CreateFromPoints({}), std::invalid_argument);
}

TEST(Volume, SpheresMergeAndEnclose) {
    const BoundingSphere small(Vector3::Zero, 1), large(Vector3::Zero, 5), away({10, 0, 0}, 1);
    EXPECT_EQ(large.Contains(small), Contains);
    EXPECT_EQ(small.Contains(large), Intersects);
    EXPECT_EQ(BoundingSphere::CreateMerged(small, large), large);
    EXPECT_EQ(BoundingSphere::CreateMerged(small, away), BoundingSphere({5, 0, 0}, 6));
    EXPECT_EQ(small.Transform(Matrix::CreateScale(1, 3, 2)).Radius, 3);
    std::array<Vector3, 100> points;
    for (std::size_t i = 0; i < points.size(); ++i)
        points[i] = {static_cast<float>(i * 37 % 101) * 0.1f, static_cast<float>(i * 53 % 89) * 0.3f, 7};
    const BoundingSphere all = BoundingSphere::CreateFromPoints(points);
    for (const Vector3& point : points) EXPECT_NE(all.Contains(point), Disjoint);
}

TEST(Volume, RaysMeetBoxesSpheresAndPlanes) {
    const auto hit = [](const Vector3& from, const Vector3& to, const auto& target) {
        return Ray(from, to).Intersects(target).value_or(-1);
    };
    EXPECT_EQ(hit({-5, 5, 5}, Vector3::UnitX, Box), 5);
    EXPECT_EQ(hit({5, 5, 5}, Vector3::UnitX, Box), 0);
    EXPECT_EQ(hit({15, 5, 5}, Vector3::UnitX, Box), -1) << "behind";
    EXPECT_EQ(hit({5, 5, 5}, Vector3::Zero, Box), -1);
    EXPECT_EQ(hit({-5, 11, 5}, Vector3::UnitX, Box), -1);
    const BoundingSphere sphere({5, 0, 0}, 2);
    EXPECT_EQ(hit({0, 0, 0}, Vector3::UnitX, sphere), 3);
    EXPECT_EQ(hit({0, 3, 0}, Vector3::UnitX, sphere), -1);
    const Plane ground(0, 1, 0, 0);
    EXPECT_EQ(hit({0, 4, 0}, {0, -2, 0}, ground), 2);
    EXPECT_EQ(hit({0, 4, 0}, Vector3::UnitX, ground), -1);
    EXPECT_EQ(hit({0, -1e-6f, 0}, {0, -1, 0}, ground), 0);
}

TEST(Volume, PlanesMoveWithTheirPoints) {
    const Matrix move =
        Matrix::CreateScale(2, 1, 1) * Matrix::CreateRotationZ(0.5f) * Matrix::CreateTranslation(1, 2, 3);
    const Plane plane = Plane::Normalize({1, 2, 3, -4});
    const Vector3 onPlane(4, 0, 0);
    EXPECT_NEAR(Plane::Transform(plane, move).DotCoordinate(Vector3::Transform(onPlane, move)), 0, 1e-5f);
    EXPECT_EQ(Plane::Normalize({0, 2, 0, 6}), Plane(0, 1, 0, 3));
}

TEST(Volume, FrustumsSeeWhatIsInside) {
    const BoundingFrustum frustum(Matrix::Identity);
    EXPECT_EQ(frustum.Contains(Vector3::Zero), Contains);
    EXPECT_EQ(frustum.Contains({0, 0, -0.1f}), Disjoint);
    EXPECT_EQ(frustum.Contains(BoundingBox(0, 0, 0.5f, 0.5f, 0.5f, 0.8f)), Contains);
    EXPECT_EQ(frustum.Contains(BoundingBox(0, 0, 0.5f, 0.5f, 0.5f, 2)), Intersects);
    EXPECT_EQ(frustum.Contains(BoundingFrustum(Matrix::Identity)), Contains);
    EXPECT_EQ(frustum.Intersects(Ray({0, 0, -3}, Vector3::UnitZ)).value_or(-1), 3);
    EXPECT_FALSE(frustum.Intersects(Ray({0, 2, -3}, Vector3::UnitZ)));
    EXPECT_EQ(Box.Contains(frustum), Intersects);
    EXPECT_EQ(BoundingBox(-2, -2, -2, 2, 2, 2).Contains(frustum), Contains);
    EXPECT_EQ(BoundingSphere({0, 0, 9}, 1).Contains(frustum), Disjoint);
}

TEST(Rectangle, FarEdgesAreOutside) {
    const Rectangle whole(0, 0, 10, 10);
    EXPECT_TRUE(whole.Contains(0, 5) && !whole.Contains(10, 5) && whole.Contains(whole));
    EXPECT_TRUE(whole.Contains(9.99f, 9.99f) && !whole.Contains(Vector2(5, 10)));
    EXPECT_EQ(Rectangle::Intersect(whole, {10, 0, 5, 5}), Rectangle::Empty);
    EXPECT_EQ(Rectangle::Intersect(whole, {5, 5, 10, 10}), Rectangle(5, 5, 5, 5));
    EXPECT_EQ(Rectangle::Union({}, {5, 5, 1, 1}), Rectangle(0, 0, 6, 6));
    EXPECT_EQ(Rectangle(-3, 0, -3, 3).Center(), Point(-4, 1));
    RectangleF real(0, 0, 10, 10);
    real.Inflate(1, 2);
    EXPECT_EQ(real, RectangleF(-1, -2, 12, 14));
    EXPECT_EQ(RectangleF::Union({0, 0, 10, 10}, {5, 5, 10, 10}), RectangleF(0, 0, 15, 15));
    EXPECT_EQ(BoundingBox2D({0, 0}, {10, 10}).Contains(Vector2(0, 5)), Intersects);
    EXPECT_EQ(Point(7, 7) / Point(0, -2), Point(0, -3));
    EXPECT_EQ(Size3D::Maximums({2, 7, 5}).ToString(), "[7 7 7]");
}

TEST(DataUtil, VisitsChunksInTheirOrder) {
    EXPECT_EQ(DataUtil::AligningChunkLocation({16, 16, 16}, {-1, 17, 32}), Location3D(-16, 16, 32));
    std::string seen;
    const auto visit = [&](const Location3D& chunk) { seen += chunk.ToString(); };
    DataUtil::FoeEachChunkLocation({16, 16, 16}, {-1, 0, 0, 16, 1, 1}, visit);
    EXPECT_EQ(seen, "[-16 0 0][0 0 0][16 0 0]");
    EXPECT_TRUE(DataUtil::FoeEachChunkLocation({16, 16, 16}, {-1, 0, 0, 16, 1, 1},
                                               [](const Location3D& chunk) { return chunk.X == 0; }));
    seen.clear();
    const float far = std::numeric_limits<float>::infinity();
    DataUtil::FoeEachChunkLocation({16, 16, 16}, {-far, 0, 0, far, 1, 1}, visit);
    DataUtil::FoeEachChunkLocation({0, 16, 16}, {0, 0, 0, 5, 1, 1}, visit);
    DataUtil::FoeEachChunkLocation({1, 1, 1}, {-2e9f, 0, 5, 2e9f, 1, 1}, visit);
    EXPECT_EQ(seen, "");
    DataUtil::FoeEachSlice(Size2D(10, 4), 5, [&](const Location2D& block) { seen += block.ToString(); });
    EXPECT_EQ(seen, "[0 0][5 0][10 0]");
    constexpr std::int32_t most = std::numeric_limits<std::int32_t>::max();
    DataUtil::FoeEachSlice(Size3D(most, most, -1), 1, visit);
    EXPECT_EQ(seen, "[0 0][5 0][10 0]");
    EXPECT_TRUE(DataUtil::FoeEachSlice(Size3D(most, most, most), 1,
                                       [](const Location3D& block) { return block.Z == 2; }));
}

}  // namespace
}  // namespace Varnis::Geometry
