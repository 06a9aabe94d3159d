#include <cmath>

#include "base/geometry/shapes/CollisionMath.h"
#include "base/geometry/shapes/Line2.h"
#include "base/geometry/shapes/RayCast.h"
#include "base/geometry/shapes/Triangles.h"

namespace Varnis::Geometry {

using namespace CollisionMath;

namespace {

constexpr Vector2 Square[] = {{0, 0}, {10, 0}, {10, 10}, {0, 10}};

}  // namespace

TEST(CollisionMath, WhereLinesCross) {
    const struct {
        Vector2 A, B, C, D;
        bool Cross;
        Vector2 Point;
        bool EndlessCross;
        Vector2 EndlessPoint;
    } cases[] = {
        {{0, 0}, {2, 0}, {1, -1}, {1, 1}, true, {1, 0}, true, {1, 0}},
        {{0, 0}, {2, 0}, {2, 0}, {3, 1}, true, {2, 0}, true, {2, 0}},
        {{0, 0}, {2, 0}, {1, 0}, {3, 0}, false, {0, 0}, false, {0, 0}},
        {{1, 0}, {1, 5}, {2, 2}, {4, 4}, false, {0, 0}, true, {1, 1}},
        {{1, 0}, {1, 5}, {2, 2}, {2, 4}, false, {0, 0}, false, {0, 0}},
        {{0, 0}, {1, 1}, {4, 0}, {3, 1}, false, {0, 0}, true, {2, 2}},
    };
    for (const auto& [a, b, c, d, cross, point, endlessCross, endlessPoint] : cases) {
        Vector2 found;
        EXPECT_EQ(LineLineIntersect(a, b, c, d, found), cross);
        EXPECT_EQ(found, point);
        EXPECT_EQ(LineLineIntersect(a, b, c, d), cross);
        EXPECT_EQ(LineLineIntersectStraight(a, b, c, d, found), endlessCross);
        EXPECT_EQ(found, endlessPoint);
    }
}

TEST(CollisionMath, FootOnALine) {
    const struct {
        Vector2 A, B, Point, Foot;
    } cases[] = {
        {{0, 0}, {1, 1}, {2, 0}, {1, 1}},
        {{0, 5}, {3, 5}, {2, 0}, {2, 5}},
        {{3, 5}, {3, 9}, {1, 2}, {3, 2}},
        {{3, 5}, {3, 5}, {1, 2}, {3, 2}},
        {{0, 10}, {180, 10.001f}, {90, 0}, {90, 10.0005f}},
        {{0, 10}, {1e-30f, 90}, {7, 50}, {0, 50}},
        {{0, 0}, {180, 1e-30f}, {90, 3}, {90, 0}},
    };
    for (const auto& [a, b, point, foot] : cases) {
        Vector2 found;
        GetProjectivePoint(a, b, point, found);
        EXPECT_NEAR(Vector2::Distance(found, foot), 0, 1e-4) << found.X << ' ' << found.Y;
        if (a == b) continue;
        GetProjectivePoint(a, (static_cast<double>(b.Y) - a.Y) / (static_cast<double>(b.X) - a.X), point,
                           found);
        EXPECT_NEAR(Vector2::Distance(found, foot), 0, 1e-4) << found.X << ' ' << found.Y;
    }
}

TEST(CollisionMath, SlidesAlongBorders) {
    Vector2 touch;
    EXPECT_TRUE(MoveToPolyBorder({5, 5}, {12, 7}, Square, touch));
    EXPECT_EQ(touch, Vector2(10, 7));
    // Only the edge from the last corner to the first is in the way.
    EXPECT_TRUE(MoveToPolyBorder({5, 5}, {-3, 6}, Square, touch));
    EXPECT_EQ(touch, Vector2(0, 6));
    EXPECT_FALSE(MoveToPolyBorder({5, 5}, {6, 6}, Square, touch));
    EXPECT_EQ(touch, Vector2::Zero);
    EXPECT_FALSE(MoveToPolyBorder({5, 5}, {12, 7}, std::span(Square).first(1), touch));
    EXPECT_TRUE(std::isnan(touch.X) && std::isnan(touch.Y));

    // The touched point may be written into the variable that gives the target.
    Vector2 target(12, 7);
    EXPECT_TRUE(MoveToLineBorder({5, 5}, target, {10, 0}, {10, 10}, target));
    EXPECT_EQ(target, Vector2(10, 7));
}

TEST(CollisionMath, CircleAgainstSegment) {
    CircleLineCollisionResult result;
    EXPECT_TRUE(CircleLineCollide({5, 3}, 4, {0, 0}, {10, 0}, result));
    EXPECT_TRUE(result.Collision);
    EXPECT_EQ(result.Point, Vector2(5, 0));
    EXPECT_EQ(result.Normal, Vector2(0, 1));
    EXPECT_EQ(result.Distance, 1);

    EXPECT_FALSE(CircleLineCollide({13, 4}, 4.9f, {0, 0}, {10, 0}, result));
    EXPECT_FALSE(result.Collision);
    EXPECT_TRUE(CircleLineCollide({13, 4}, 5, {0, 0}, {10, 0}));

    // A centre on the segment gives no direction in which to push.
    EXPECT_TRUE(CircleLineCollide({5, 0}, 0, {0, 0}, {10, 0}, result));
    EXPECT_TRUE(std::isnan(result.Normal.X));

    EXPECT_FALSE(CircleLineCollide({5, 0}, 9, {5, 0}, {5, 0}, result));
    EXPECT_TRUE(result.Collision) << "left as it was";
}

TEST(CollisionMath, PointsInPolygons) {
    constexpr Vector2 clockwise[] = {{0, 10}, {10, 10}, {10, 0}, {0, 0}};
    // A polygon that winds around its inner square twice.
    constexpr Vector2 spiral[] = {{0, 0}, {9, 0}, {9, 9}, {3, 9}, {3, 3}, {6, 3}, {6, 6}, {0, 6}};
    EXPECT_TRUE(PointInPolygon({5, 5}, Square));
    EXPECT_TRUE(PointInPolygon({5, 5}, clockwise));
    EXPECT_TRUE(PointInPolygon({4, 4}, spiral));
    EXPECT_FALSE(PointInPolygon({20, 5}, Square));
    EXPECT_FALSE(PointInPolygon({1, 8}, spiral));
    EXPECT_FALSE(PointInPolygon({5, 5}, {}));
}

TEST(RayCast, AgainstTheUnitBox) {
    const struct {
        Vector3 Start, Direction;
        std::optional<Vector3> Hit;
    } cases[] = {
        {{-5, 0.5f, 0.5f}, {1, 0, 0}, Vector3(0, 0.5f, 0.5f)},
        {{0.5f, 0.5f, 0.5f}, {1, 0, 0}, Vector3(0.5f, 0.5f, 0.5f)},
        {{0.5f, 0.5f, 0.5f}, {0, 0, 0}, Vector3(0.5f, 0.5f, 0.5f)},
        {{5, 0.5f, 0.5f}, {1, 0, 0}, std::nullopt},
        {{2, 0, 0}, {0, 1, 0}, std::nullopt},
        {{-1, -1, -1}, {2, 2, 2}, Vector3(0, 0, 0)},
        {{-1, 0.5f, 0}, {1, 1, 0}, std::nullopt},
    };
    for (const auto& [start, direction, hit] : cases)
        EXPECT_EQ(RayCast::RayBoundingBoxIntersection({start, direction, 1}, {Vector3::Zero, Vector3::One}),
                  hit)
            << start.X << ' ' << direction.X;
}

TEST(RayCast, PlanesAndAngles) {
    EXPECT_EQ(RayCast::RayPlaneIntersection({{1, 2, 10}, {0, 0, -2}, 0}, {{5, 5, 4}, {0, 0, 3}}),
              Vector3(1, 2, 4));
    EXPECT_FLOAT_EQ(RayCast::CalculateAngle({1, 0, 0}, {0, 1, 0}), CMath::PI_DIV_2);
    // Rounding makes some of these cosines larger than 1.
    for (int i = 1; i < 100; ++i) {
        const Vector3 direction(static_cast<float>(i) * 0.1f, 0.3f, 0.7f);
        EXPECT_NEAR(RayCast::CalculateAngle(direction, direction), 0, 1e-3);
    }
}

TEST(Triangles, WalkGoesOnInNewOnes) {
    Triangles triangles;
    triangles.Vertices = {{{1, 5, 3}, {4, 2, 6}, {0, 9, 1}}, {}, {}};
    EXPECT_EQ(triangles.Vertices[0].AABB(), BoundingBox(0, 2, 1, 4, 9, 6));
    int count = 0;
    triangles.ForEachTrangles([&](const Triangle& triangle) {
        if (++count == 1) triangles.Vertices = std::vector<Triangle>(2);
        EXPECT_EQ(triangle.C, count == 1 ? Vector3(0, 9, 1) : Vector3::Zero);
    });
    EXPECT_EQ(count, 2);
    EXPECT_NE(Line2(0, 0, 1, 1), Line2(1, 1, 0, 0));
}

}  // namespace Varnis::Geometry
