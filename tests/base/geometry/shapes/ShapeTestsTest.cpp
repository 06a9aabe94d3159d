#include <cmath>
#include <stdexcept>

#include "base/geometry/CMath.h"
#include "base/geometry/shapes/ShapeTests.h"
#include "base/geometry/shapes/VoxelShapes.h"

namespace Varnis::CMath {

using namespace Geometry;

namespace {

constexpr float Degrees300 = 5.2359877f;
constexpr float Degrees60 = 1.0471976f;
constexpr Vector2 Diamond[] = {{5, 0}, {10, 5}, {5, 10}, {0, 5}};

}  // namespace

TEST(ShapeTests, Holding) {
    EXPECT_TRUE(IncludeRectPoint(0, 0, 10, 10, 10, 10));
    EXPECT_TRUE(IncludeRectPointW(0, 0, 0, 10, 0, 5));
    EXPECT_FALSE(IncludeRectPointW(5, 5, 10, 10, 16, 6));
    EXPECT_TRUE(IncludeRectRectW(5, 5, 10, 10, 5, 7, 10, 8));
    EXPECT_FALSE(IncludeRectRect(5, 5, 15, 15, 5, 7, 15, 16));
    EXPECT_TRUE(IncludeRoundPoint(1, 1, 0, 1, 1));
    EXPECT_TRUE(IncludeRoundRect(0, 0, 5, -3, -4, 3, 4));
    EXPECT_FALSE(IncludeRoundRect(0, 0, 5, -3, -4, 3, 5));
    EXPECT_TRUE(IncludeRoundRound(0, 0, 1, 2, 0, 1)) << "touching is enough";
    EXPECT_TRUE(IncludeSphere(3, 4, 0, 0, 0, 0, 5));
    EXPECT_FALSE(IncludeSphere(3, 4, 1, 0, 0, 0, 5));
    EXPECT_TRUE(IncludeEllipsePoint(0, 0, 4, 1, 3, 0.5f));
    EXPECT_FALSE(IncludeEllipsePoint(0, 0, 4, 1, 3, 0.7f));
    EXPECT_FALSE(IncludeEllipseRect(0, 0, 4, 1, -3, 0, 3, 0.7f));
    EXPECT_TRUE(IncludeStripWidthPoint(0, 0, 10, 10, 1, 5.5f, 4.5f));
    EXPECT_FALSE(IncludeStripWidthPoint(0, 0, 10, 10, 1, 6, 4));
    EXPECT_FALSE(IncludeStripWidthPoint(0, 0, 10, 0, 1, 10.5f, 0)) << "its ends are flat";
    EXPECT_TRUE(IncludePolygonRect(Diamond, 4, 4, 6, 6));
    EXPECT_FALSE(IncludePolygonRect(Diamond, 0.9f, 4, 6, 6));
    EXPECT_TRUE(Include3D(BoundingBox(0, 0, 0, 1, 1, 1), {1, 1, 1}));
    EXPECT_FALSE(Include3D(BoundingSphere({0, 0, 0}, 1), {1, 1, 0}));
}

TEST(ShapeTests, Fans) {
    const struct {
        float X, Y, Start, End;
        bool Holds;
    } cases[] = {
        {5, -1, Degrees300, Degrees60, true},
        {5, 1, Degrees300, Degrees60, true},
        {5, -1, Degrees60, Degrees300, false},
        {-5, -1, Degrees60, Degrees300, true},
        {5, -1, -Degrees60, Degrees60, true},
        {11, 0, Degrees300, Degrees60, false},
        {0, 5, 0, PI_MUL_2, true},
        {0, 0, Degrees300, Degrees60, true},
        {5, 0, INFINITY, Degrees60, false},
    };
    for (const auto& [x, y, start, end, holds] : cases) {
        EXPECT_EQ(IncludeFanPoint(0, 0, 10, x, y, start, end), holds) << x << ' ' << y << ' ' << start;
        EXPECT_EQ(VoxelFan({0, 0, 0}, 10, 1, start, end).Intersects({x, y, 0.5f}), holds) << x << ' ' << y;
    }
    // The centre of the circle lies outside the angle of the fan, but the circle crosses one of its edges.
    EXPECT_TRUE(IntersectFanRound(0, 0, 5, 3, 3.5f, 1, 0, RADIANS_45));
    EXPECT_FALSE(IntersectFanRound(0, 0, 5, 1, 4, 1, 0, RADIANS_45));
}

TEST(ShapeTests, Meeting) {
    EXPECT_TRUE(IntersectRect(0, 0, 1, 1, 1, 0, 2, 1));
    EXPECT_FALSE(IntersectRectW(0, 0, 1, 1, 0, 1.5f, 2, 1));
    EXPECT_TRUE(IntersectRectRound(0, 0, 1, 1, 4, 5, 5));
    EXPECT_FALSE(IntersectRectRoundW(0, 0, 1, 1, 4, 5, 4.9f));
    EXPECT_TRUE(IntersectRectRound(0, 0, 1, 1, 5, 5, 0)) << "a radius of 0 meets everything";
    EXPECT_FALSE(IntersectRectEllipseW(0, 0, 1, 1, 6, 0, 4, 9));
    EXPECT_TRUE(IntersectSphere(0, 0, 0, 1, 0, 0, 3, 2));
    EXPECT_FALSE(Intersects3D({0, 0, 0}, {0, 0, 3}, 2.9f));

    EXPECT_TRUE(IntersectLineRound(0, 0, 2, 0, 1, 1, 1));
    EXPECT_FALSE(IntersectLineRound(1, 1, 1, 1, 1, 1, 1));
    EXPECT_TRUE(IntersectRectLine(0, 0, 10, 10, -5, 5, 15, 5));
    EXPECT_FALSE(IntersectRectLine(0, 0, 10, 10, 2, 5, 8, 5)) << "a segment inside touches no edge";
    EXPECT_FALSE(IntersectRectLineW(0, 0, 10, 10, 9, -3, 13, 2)) << "past a corner";
}

TEST(ShapeTests, Segments) {
    const struct {
        float P[4], Q[4];
        bool Meet, Cross;
    } cases[] = {
        {{0, 0, 2, 2}, {0, 2, 2, 0}, true, true},    {{0, 0, 2, 0}, {1, -1, 1, 0}, true, false},
        {{0, 0, 1, 0}, {5, 0, 6, 0}, true, false},   {{0, 0, 1, 0}, {0, 1, 1, 1}, false, false},
        {{0, 0, 2, 0}, {3, -1, 3, 1}, false, false},
    };
    for (const auto& [p, q, meet, cross] : cases) {
        EXPECT_EQ(IntersectLine(p[0], p[1], p[2], p[3], q[0], q[1], q[2], q[3]), meet) << p[2] << ' ' << q[0];
        EXPECT_EQ(IntersectLine(p[0], p[1], p[2], p[3], q[0], q[1], q[2], q[3], true), cross)
            << p[2] << ' ' << q[0];
    }
    EXPECT_TRUE(IntersectLinePoint(0, 0, 2, 0, -1, 0)) << "behind its start";
    EXPECT_FALSE(IntersectLinePoint(0, 0, 2, 0, 3, 0));
    EXPECT_FALSE(IntersectLinePoint(0, 0, 2, 0, 1, 0.001f));
    EXPECT_EQ(PointOnLine(0, 0, 1, 0, 1, 1), PointOnLineResult::Right);
    EXPECT_EQ(PointOnLine(0, 0, 1, 0, 1, -1), PointOnLineResult::Left);
    EXPECT_EQ(PointOnLine(0, 0, 1, 0, 5, 0), PointOnLineResult::Touch);
}

TEST(ShapeTests, StripsAndPolygons) {
    std::array<Vector2, 4> corners;
    ToStripWidthPolygon(corners, 0, 0, 10, 0, 2);
    const std::array<Vector2, 4> expected{{{0, -2}, {0, 2}, {10, 2}, {10, -2}}};
    for (std::size_t i = 0; i < 4; ++i) EXPECT_NEAR(Vector2::Distance(corners[i], expected[i]), 0, 1e-5) << i;

    EXPECT_TRUE(IntersectRoundStripCapsule(12.5f, 0, 1, 0, 0, 10, 0, 2));
    EXPECT_FALSE(IntersectRoundStripWidth(12.5f, 0, 1, 0, 0, 10, 0, 2)) << "beyond the flat end";
    EXPECT_TRUE(IntersectRoundStripWidth(5, 2.5f, 1, 0, 0, 10, 0, 2));
    EXPECT_TRUE(IntersectRectStripWidth(0, 0, 10, 10, 5, 5, 15, 5, 2));
    EXPECT_FALSE(IntersectRectStripWidthW(0, 0, 10, 10, -5, 12, 15, 12, 5)) << "only its width reaches there";

    EXPECT_TRUE(IntersectRoundPolygon(1, 1, 2.9f, Diamond));
    EXPECT_FALSE(IntersectRoundPolygon(1, 1, 2, Diamond));
    // Only the edge from the last corner to the first is near.
    EXPECT_TRUE(IntersectRectPolygon(0, 0, 3, 3, Diamond));
    EXPECT_FALSE(IntersectRectPolygon(0, 0, 2, 2, Diamond));
    EXPECT_TRUE(IntersectRectPolygon(0, 0, 9, 9, std::span(Diamond).first(1)));
    EXPECT_TRUE(IntersectRectTriangle({0, 0}, {1, 1}, {-9, -9}, {9, -9}, {0, 9})) << "a rectangle inside";
    EXPECT_THROW(IntersectRectPolygon(0, 0, 1, 1, {}), std::out_of_range);
    EXPECT_THROW(IntersectRoundPolygon(0, 0, 1, {}), std::out_of_range);

    Vector2 min, max;
    ToBoundingBox(Diamond, min, max);
    EXPECT_EQ(min, Vector2(0, 0));
    EXPECT_EQ(max, Vector2(10, 10));
}

// With NaN, a test that looks for reasons against a hit returns true, and one that looks for reasons for a
// hit returns false.
TEST(ShapeTests, NotANumber) {
    EXPECT_TRUE(IntersectRect(NAN, 0, 1, 1, 0, 0, 1, 1));
    EXPECT_TRUE(IntersectLine(NAN, 0, 1, 1, 0, 0, 1, 1));
    EXPECT_FALSE(IncludeRectPoint(0, 0, 1, 1, NAN, 0));
    EXPECT_FALSE(IncludeRoundPoint(0, 0, 1, NAN, 0));
    EXPECT_FALSE(IntersectRound(0, 0, 1, NAN, 0, 1));
}

TEST(VoxelShapes, HeightsAndFootprints) {
    const VoxelCylinder body(0, 0, 0, 1, 2);
    EXPECT_TRUE(body.Intersects(Vector3(1, 0, 2)) && body.Intersects(Vector3::Zero));
    EXPECT_FALSE(body.Intersects(Vector3(0, 0, 2.01f)) || body.Intersects(Vector3(1.01f, 0, 1)));
    EXPECT_TRUE(body.Intersects(VoxelCylinder(2, 0, 2, 1, 2)));
    EXPECT_FALSE(body.Intersects(VoxelCylinder(2, 0, 2.5f, 1, 2)));

    const VoxelFan fan({0, 0, 0}, 5, 1, 0, RADIANS_45);
    EXPECT_TRUE(fan.Intersects(VoxelCylinder(5.5f, 1, 0, 1, 1)));
    EXPECT_FALSE(fan.Intersects(VoxelCylinder(3, 3.5f, 0, 1, 1))) << "only its centre counts";
    EXPECT_FALSE(fan.Intersects(VoxelCylinder(3, 1, 1.5f, 1, 1)));
}

TEST(VoxelShapes, Walls) {
    const VoxelStripe round = VoxelStripe::InitFromRay({0, 0, 0}, 0, 2, 10, 3);
    const VoxelRectStripe flat = VoxelRectStripe::InitFromCenter({5, 0, 0}, 0, 2, 10, 3);
    const struct {
        VoxelCylinder Body;
        bool MeetsRound, MeetsFlat;
    } cases[] = {
        {{5, 1.4f, 1, 0.5f, 1}, true, true},    {{5, 1.6f, 1, 0.5f, 1}, false, false},
        {{10.95f, 0, 1, 0.1f, 1}, true, false}, {{5, 0.9f, 1, 0.1f, 1}, true, true},
        {{5, 0, 3.1f, 0.5f, 1}, false, false},  {{5, 0, -2, 0.5f, 1}, false, false},
        {{-0.05f, 0, 1, 0.1f, 1}, true, true},
    };
    for (const auto& [body, meetsRound, meetsFlat] : cases) {
        EXPECT_EQ(body.Intersects(round), meetsRound) << body.Center.X << ' ' << body.Center.Y;
        EXPECT_EQ(body.Intersects(flat), meetsFlat) << body.Center.X << ' ' << body.Center.Y;
    }
    // A wall of length 0 is a round post.
    EXPECT_TRUE(VoxelStripe::InitFromPoint({1, 1, 0}, {1, 1}, 1, 3).Intersects({2, 1, 0, 0.5f, 1}));
    // A wall across the direction of view: its length is the given width, its thickness the given distance.
    const VoxelStripe across = VoxelStripe::InitFromWideCenter({0, 0, 0}, 0, 10, 2, 3);
    EXPECT_TRUE(across.Intersects({0.9f, 4, 0, 0.1f, 1}));
    EXPECT_FALSE(across.Intersects({1.2f, 4, 0, 0.1f, 1}));
}

}  // namespace Varnis::CMath
