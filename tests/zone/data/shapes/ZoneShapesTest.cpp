#include <gtest/gtest.h>

#include "framework/core/collections/ArrayList.h"
#include "zone/data/SceneObjects.schema.h"
#include "zone/data/shapes/GridTerrain.h"
#include "zone/data/shapes/TerrainHelper.h"

namespace Orbel::Data::Misc {

using Geometry::Vector2;
using ZoneEditor::DecorationData;

namespace {

using Cells = std::vector<std::pair<int, int>>;

void ExpectNear(const Vector2& a, const Vector2& b) {
    EXPECT_NEAR(Vector2::Distance(a, b), 0, 1e-4) << a.ToString() << " " << b.ToString();
}

Cells CellsOf(const GridTerrain& grid, const IZoneShape& shape, bool include) {
    Cells cells;
    EXPECT_FALSE(grid.ForEachByShape(shape, include, [&](int x, int y) { cells.emplace_back(x, y); }));
    return cells;
}

}  // namespace

TEST(ZoneShapes, MeetWhicheverComesFirst) {
    const ShapePoint point(5, 0.5F);
    const ShapeRect rect(0, 0, 10, 10);
    const ShapeRound round(-1, 5, 1);
    const ShapeEllipse ellipse(12, 5, 2, 1);
    const ShapeLine line(-5, 5, 5, 5);
    const ShapeLine inside(2, 2, 3, 3);
    const ShapeStripWidth strip(0, 0, 10, 0, 1);
    const struct {
        const IZoneShape& a;
        const IZoneShape& b;
        bool meet;
    } cases[] = {
        {point, ShapePoint(5, 0.5F), true},
        {point, ShapePoint(5, 0.6F), false},
        {point, rect, true},
        {point, strip, true},
        {ShapePoint(5, 1.5F), strip, false},
        {ShapePoint(0, 5), round, true},
        {ShapePoint(0, 5), line, true},
        {ShapePoint(-6, 5), line, false},
        {ShapePoint(0.2F, 0.6F), ShapeLine(0, 0, 0.5F, 1.5F), true},
        {rect, ShapeRect(10, 10, 1, 1), true},
        {rect, ShapeRect(10.1F, 0, 1, 1), false},
        {rect, round, true},
        {rect, ellipse, true},
        {rect, line, true},
        {rect, inside, false},
        {rect, strip, true},
        // The strip touches the rectangle, but its middle line does not.
        {rect, ShapeStripWidth(-5, 12, 15, 12, 5), true},
        {rect, ShapeStripWidth(-5, 12, 15, 12, 1), false},
        {round, ShapeRound(1, 5, 1), true},
        {round, line, true},
        {round, ShapeStripWidth(-1, 3, 5, 3, 1), true},
        {line, ShapeLine(0, 0, 0, 10), true},
        {ellipse, ShapeRound(12, 5, 1), false},
        {ellipse, ellipse, false},
        {strip, ShapeLine(5, -5, 5, 5), false},
    };
    int row = 0;
    for (const auto& [a, b, meet] : cases) {
        EXPECT_EQ(a.Touch(b), meet) << row;
        EXPECT_EQ(b.Touch(a), meet) << row++;
    }
}

TEST(ZoneShapes, PutMoversToTheirBorder) {
    const ShapeRect rect(0, 0, 10, 10);
    const ShapeStripWidth strip(0, 0, 10, 0, 1);
    const struct {
        const IZoneShape& shape;
        Vector2 from, step;
        float minStep;
        Vector2 to;
        bool goesOn;
    } cases[] = {
        {rect, {-1, 5}, {2, 0}, 0.1F, {-0.1F, 5}, true},
        {rect, {-1, -1}, {2, 2}, 0.1F, {1, -0.1F}, true},
        {rect, {11, 5}, {-2, 0}, 0.1F, {10.1F, 5}, true},
        {rect, {-1, 5}, {2, 2}, 0, {0, 0}, false},
        {rect, {1, 5}, {1, 0}, 0.1F, {0, 5}, true},
        {rect, {1, 5}, {0, 0}, 0.1F, {1, 5}, false},
        {ShapeRound(0, 0, 2), {1, 0}, {0, 0}, 0.5F, {2.5F, 0}, true},
        {ShapeEllipse(0, 0, 2, 2), {0, 1}, {0, 0}, 0.5F, {0, 2.5F}, true},
        {ShapeEllipse(0, 0, 2, 3), {0, 1}, {0, 0}, 0.5F, {0, 3}, true},
        {ShapeLine(0, -5, 0, 5), {-1, 0}, {2, 1}, 0.5F, {0, 1}, true},
        {ShapeLine(0, -5, 0, 5), {-3, 0}, {2, 1}, 0.5F, {-3, 0}, true},
        {strip, {5, 2}, {1, -1.5F}, 0.5F, {6, 1}, true},
        {strip, {5, 5}, {1, -1}, 0.5F, {5, 5}, false},
        {strip, {5, 0}, {0, 0.1F}, 0.5F, {5, -1}, true},
        {ShapePoint(1, 0), {0, 0}, {1, 0}, 0.5F, {0, 0}, true},
    };
    for (const auto& one : cases) {
        Vector2 p = one.from;
        EXPECT_EQ(one.shape.MoveToBorder(p, one.step.X, one.step.Y, one.minStep), one.goesOn)
            << one.from.ToString();
        ExpectNear(p, one.to);
    }
}

TEST(GridTerrain, VisitsTheCellsOfAShape) {
    const GridTerrain grid{10, 10, 1};
    const struct {
        const IZoneShape& shape;
        bool include;
        Cells cells;
    } cases[] = {
        {ShapePoint(-0.5F, 3), false, {{0, 3}}},
        {ShapePoint(10, 3), false, {}},
        {ShapePoint(1, 3), true, {}},
        {ShapeRect(8.5F, 0.5F, 9, 1), false, {{8, 0}, {8, 1}, {9, 0}, {9, 1}}},
        {ShapeRect(0.5F, 0, 2, 1), true, {{1, 0}}},
        {ShapeRound(5, 5, 0.5F), false, {{4, 4}, {4, 5}, {5, 4}, {5, 5}}},
        {ShapeRound(5.5F, 5.5F, 0.8F), true, {{5, 5}}},
        {ShapeEllipse(5.5F, 5.5F, 2.5F, 0.6F), true, {{5, 5}}},
        {ShapeEllipse(5.5F, 5.5F, 1.2F, 0.4F), false, {{4, 5}, {5, 5}, {6, 5}}},
        {ShapeStripWidth(1.5F, 2.5F, 2.5F, 2.5F, 0.8F),
         false,
         {{1, 1}, {2, 1}, {1, 2}, {2, 2}, {1, 3}, {2, 3}}},
        {ShapeStripWidth(0.5F, 2.5F, 2.5F, 2.5F, 0.8F), true, {{1, 2}}},
        {ShapeLine(0.5F, 0.5F, 2.5F, 2.5F), false, {{0, 0}, {1, 1}, {0, 1}, {1, 0}, {2, 2}, {1, 2}, {2, 1}}},
        {ShapeLine(0.5F, 0.5F, -5, 0.5F), false, {{0, 0}}},
    };
    for (const auto& [shape, include, cells] : cases)
        EXPECT_EQ(CellsOf(grid, shape, include), cells)
            << dynamic_cast<const Varnis::Object&>(shape).GetType().Name();

    EXPECT_TRUE(grid.ForEachByShape(ShapeRect(0, 0, 5, 5), false, [](int x, int /*y*/) { return x == 3; }));
    EXPECT_TRUE(CellsOf({10, 10, 0}, ShapeLine(0, 0, 5, 5), false).empty());
    EXPECT_TRUE(CellsOf(grid, ShapeLine(0, 0, INFINITY, NAN), false).size() < 100);
}

TEST(TerrainHelper, VisitsTheCellsAroundAPlace) {
    Template::ZoneInfo terrain(10, 10, 2, 1, 0);
    Cells cells;
    const auto add = [&](Template::ZoneInfo& /*terrain*/, int x, int y) { cells.emplace_back(x, y); };
    const auto round = Helper::TerrainHelper::ForEachTerrainCenterRound(terrain, 3, 0.5F, 1, add);
    EXPECT_EQ(cells, (Cells{{1, 0}, {1, 1}}));
    EXPECT_EQ(round, Geometry::Rectangle(1, 0, 2, 2));
    cells.clear();
    const auto beyond = Helper::TerrainHelper::ForEachTerrainCenterRect(terrain, 30, 0.5F, 2, 2, add);
    EXPECT_TRUE(cells.empty());
    EXPECT_EQ(beyond, Geometry::Rectangle(14, 0, -4, 2));
}

TEST(DecorationData, CoversGround) {
    DecorationData wall;
    wall.X = 10;
    wall.Y = 20;
    wall.W = 4;
    wall.H = 2;
    wall.Direction = 1.5707964F;
    wall.GridSizeW = 1;
    wall.GridSizeH = 1;
    const struct {
        DecorationData::Shape type;
        Vector2 in, out;
        std::vector<Vector2> points;
    } cases[] = {
        {DecorationData::Shape::RECTANGLE, {8, 19}, {10, 21.5F}, {{0, 0}, {1, 0}, {-1, 0}}},
        {DecorationData::Shape::ROUND,
         {10, 21.1F},
         {11.1F, 21.1F},
         {{0, 0}, {0, 1}, {0, -1}, {1, 0}, {-1, 0}}},
        {DecorationData::Shape::STRIP, {11.9F, 20.9F}, {10, 21.1F}, {{0, 0}, {0, 1}, {0, -1}}},
    };
    wall.R = 1.2F;
    for (const auto& one : cases) {
        wall.RegionType = one.type;
        const auto shape = wall.ToZoneShape();
        EXPECT_TRUE(shape->Include(one.in.X, one.in.Y));
        EXPECT_FALSE(shape->Include(one.out.X, one.out.Y));
        std::vector<Vector2> points;
        wall.GetResourcePoints(points);
        EXPECT_EQ(points.size(), one.points.size());
        for (const Vector2& point : one.points) EXPECT_NE(std::ranges::find(points, point), points.end());
    }
    wall.RegionType = static_cast<DecorationData::Shape>(7);
    EXPECT_EQ(wall.ToZoneShape(), nullptr);
}

}  // namespace Orbel::Data::Misc
