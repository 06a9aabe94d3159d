/*
 * Draws four pictures that show what the geometry and space code answers. The shapes are filled by
 * asking their own tests about points, and the other scenes run a real search or ray and colour
 * the cells and objects that it visited. Scenes lay down their cells first and put lines and
 * points on top. Positions are in units of the picture, so the same function serves the small and
 * the large version.
 */
#include "tools/draw/Scenes.h"

#include <array>
#include <memory>
#include <vector>

#include "base/geometry/CMath.h"
#include "base/geometry/Location2D.h"
#include "base/geometry/shapes/ShapeTests.h"
#include "base/geometry/shapes/VoxelShapes.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/util/Random.h"
#include "framework/spatial/space/GridMatrix.h"
#include "framework/spatial/space/SpaceDivision.h"
#include "tools/draw/WayMap.h"

namespace Varnis {

using namespace Geometry;

namespace {

constexpr Color White{240, 240, 235};
constexpr Color Grey{120, 125, 135};
// Differs a little from the background of Picture, so that an empty cell is printed as '.' and not
// as a blank.
constexpr Color Dark{30, 33, 40};
constexpr Color Blue{45, 70, 110};
constexpr Color Red{220, 90, 80};
constexpr Color Orange{235, 160, 70};
constexpr Color Yellow{235, 215, 100};
constexpr Color Green{115, 190, 110};
constexpr Color Teal{80, 180, 185};
constexpr Color Violet{165, 125, 215};

// Cells of this size with the colours of colorOf(x, y), every other one a little lighter.
template <class ColorOf>
void DrawCells(Picture& picture, int size, ColorOf colorOf) {
    // A part above 247 would wrap around to almost black. The brightest one passed to DrawCells
    // here is 220, the red of a hit wall.
    constexpr auto lighter = [](std::uint8_t part) { return static_cast<std::uint8_t>(part + 8); };
    // Goes on while the lower corner is inside, so a cell cut by the edge is drawn too, and
    // colorOf must have an answer for it.
    for (int x = 0; x * size < Picture::Width; ++x) {
        for (int y = 0; y * size < Picture::Height; ++y) {
            Color color = colorOf(x, y);
            if ((x + y) % 2 == 0) color = {lighter(color.Red), lighter(color.Green), lighter(color.Blue)};
            const Vector2 corner = Location2D(x * size, y * size);
            const Vector2 end = corner + Vector2(static_cast<float>(size));
            picture.Fill(
                color,
                [&](const Vector2& p) {
                    return CMath::IncludeRectPoint(corner.X, corner.Y, end.X, end.Y, p.X, p.Y);
                },
                corner, end);
        }
    }
}
// Treats p as a circle of radius 0 and tests it against the line with its round ends. These reach
// beyond a and b, so the box around the line is widened by the radius on each side.
void DrawLine(Picture& picture, const Color& color, const Vector2& a, const Vector2& b) {
    constexpr float radius = 0.5F;
    picture.Fill(
        color,
        [&](const Vector2& p) {
            return CMath::IntersectRoundStripCapsule(p.X, p.Y, 0, a.X, a.Y, b.X, b.Y, radius);
        },
        Vector2::Min(a, b) - Vector2(radius), Vector2::Max(a, b) + Vector2(radius));
}
void DrawPoint(Picture& picture, const Color& color, const Vector2& center) {
    constexpr float radius = 0.75F;
    picture.Fill(
        color,
        [&](const Vector2& p) { return CMath::IncludeRoundPoint(center.X, center.Y, radius, p.X, p.Y); },
        center - Vector2(radius), center + Vector2(radius));
}

void DrawShapes(Picture& picture) {
    const float start = CMath::AngleToRadian(300);
    const float end = CMath::AngleToRadian(60);
    picture.Fill(Red, [](const Vector2& p) { return CMath::IncludeRoundPoint(7, 36, 5.5F, p.X, p.Y); });
    picture.Fill(Orange, [](const Vector2& p) { return CMath::IncludeRectPoint(15, 32, 25, 40, p.X, p.Y); });
    picture.Fill(Yellow,
                 [](const Vector2& p) { return CMath::IncludeEllipsePoint(33, 36, 5.5F, 3, p.X, p.Y); });
    picture.Fill(Green,
                 [=](const Vector2& p) { return CMath::IncludeFanPoint(42, 36, 8, p.X, p.Y, start, end); });
    picture.Fill(Teal,
                 [](const Vector2& p) { return CMath::IncludeStripWidthPoint(55, 32, 61, 40, 2, p.X, p.Y); });
    // A star in one stroke: the border winds around its middle twice.
    std::array<Vector2, 5> star;
    // The corners are 0.4 of a turn apart: 0.25, 0.65, 0.05, 0.45 and 0.85 after dropping whole
    // turns. These are five different fifths of the circle, joined in the order that makes a star.
    for (std::size_t i = 0; i < star.size(); ++i)
        star[i] = CMath::PointOnCycle({72, 36}, 7, 0.25F + static_cast<float>(i) * 0.4F);
    picture.Fill(Violet, [&](const Vector2& p) { return CMath::IncludePolygonPoint(star, p.X, p.Y); });

    // The lower row is a flat cut through solid bodies: the four tests below ask about the same
    // height 1, so the bodies must reach it to be seen. The angle that ends the fan also turns
    // both walls.
    const VoxelCylinder cylinder({10, 12, 0}, 6, 2);
    const VoxelFan fan({25, 12, 0}, 9, 2, start, end);
    const auto wall = VoxelStripe::InitFromCenter({50, 12, 0}, end, 5, 12, 2);
    const auto flatWall = VoxelRectStripe::InitFromCenter({70, 12, 0}, end, 5, 12, 2);
    picture.Fill(Red, [&](const Vector2& p) { return cylinder.Intersects(Vector3(p, 1)); });
    picture.Fill(Green, [&](const Vector2& p) { return fan.Intersects(Vector3(p, 1)); });
    // Walls can only be compared with cylinders. A point is a cylinder without a size.
    picture.Fill(Orange, [&](const Vector2& p) { return wall.Intersects(VoxelCylinder({p, 1}, 0, 0)); });
    picture.Fill(Teal, [&](const Vector2& p) { return flatWall.Intersects(VoxelCylinder({p, 1}, 0, 0)); });
}

// Walls are the cells without a place. The number of an area counts from 1, and the three colours
// repeat, so areas 1 and 4 would look alike.
void DrawWay(Picture& picture) {
    constexpr Color areas[] = {Dark, {65, 40, 55}, {40, 60, 45}};
    const Ref<WayMap> map = MakeRef<WayMap>();
    WaySearch search(map);
    DrawCells(picture, WayMap::Size, [&](int x, int y) {
        const WayPlace* const place = map->PlaceAt(x, y);
        return place == nullptr ? Grey : areas[(place->CloseAreaIndex() - 1) % std::size(areas)];
    });
    // The result is used without a check, so the map must have a way between its two ends.
    const Ref<WayStep> way = search.Find();
    // The last step has no next one: a way of five steps gives four lines.
    for (const WayStep& step : *way)
        if (step.Next()) DrawLine(picture, Yellow, step.Node->Center, step.Next()->Node->Center);
    DrawPoint(picture, Green, map->From().Center);
    DrawPoint(picture, Red, map->To().Center);
}

// Puts points into a grid of cells and shows the three stages of a search: the cells looked into,
// the objects offered from them, and those that are really near.
void DrawNearObjects(Picture& picture) {
    struct Thing {
        Vector2 Place;
        bool IsOffered = false;
        std::unique_ptr<Space::SpaceDivision<Thing>::SpaceUserTag> Entry;
    };
    constexpr int cell = 8;
    constexpr float radius = 10;
    constexpr Vector2 center(37, 22);

    // Declared before the things, so that it is still there when their entries are destroyed.
    Space::SpaceDivision<Thing> division(Picture::Width, Picture::Height, cell, cell);
    division.Init();
    // Given its full size at once. CreateUserTag gets a reference to the thing, and growing the
    // vector later would move the things elsewhere.
    std::vector<Thing> things(150);
    // The fixed seed puts the things at the same places in the small and the large picture.
    Random random(5);
    for (Thing& thing : things) {
        thing.Place =
            Vector2(static_cast<float>(random.NextDouble()), static_cast<float>(random.NextDouble())) *
            Vector2(Picture::Width, Picture::Height);
        thing.Entry = division.CreateUserTag(thing);
        division.SwapSpace(*thing.Entry, thing.Place.X, thing.Place.Y, true);
    }

    // Runs the whole search again for each drawn cell and asks whether that cell is among those
    // visited. This is slow but shows the real choice of the search.
    DrawCells(picture, cell, [&](int x, int y) {
        const auto isSearched = [&](const auto& node) { return node.BX() == x && node.BY() == y; };
        return division.ForEachNearSpaceCellNodes(center.X, center.Y, radius, isSearched) ? Blue : Dark;
    });
    picture.Fill(Teal, [&](const Vector2& p) {
        return CMath::IncludeRoundPoint(center.X, center.Y, radius + 0.3F, p.X, p.Y) &&
               !CMath::IncludeRoundPoint(center.X, center.Y, radius - 0.3F, p.X, p.Y);
    });
    division.ForEachNearObjects(center.X, center.Y, radius, [](Thing& thing) { thing.IsOffered = true; });
    for (const Thing& thing : things) {
        // The search hands out what lies in nearby cells, so the exact distance has to be checked
        // here. A thing at (46, 28) is about 10.8 from the centre: if offered, it stays white.
        const bool isFound = thing.IsOffered && Vector2::Distance(thing.Place, center) <= radius;
        DrawPoint(picture, isFound ? Yellow : thing.IsOffered ? White : Grey, thing.Place);
    }
}

void DrawRay(Picture& picture) {
    struct Cell {
        bool IsWall = false;
        bool IsOffered = false;
    };
    constexpr int size = 4;
    constexpr Vector2 from(5, 7);
    constexpr Vector2 to(79, 46);

    // The size must divide the width and the height without a rest, or DrawCells would ask for a
    // cell beyond the array.
    Array2D<Cell> cells(Picture::Width / size, Picture::Height / size);
    // Leaves the lowest four cells open. The ray reaches this column, at x = 60, at a height of
    // about 36, well above the opening, so it hits the wall.
    for (int y = 4; y < cells.Length(1); ++y) cells(15, y).IsWall = true;
    // The callback overwrites this with each position it gets and returns true at a wall, which
    // ends the walk. The line is thus drawn up to the last cell offered; the first value counts if
    // none is.
    Vector2 end = to;
    Space::GridMatrix::ForEachCellsRayStepPloar(
        cells, size, from, to,
        [&](Cell& cell, int, int, const Vector2& position) {
            cell.IsOffered = true;
            end = position;
            return cell.IsWall;
        },
        false);

    DrawCells(picture, size, [&](int x, int y) {
        const Cell& cell = cells(x, y);
        // Red marks the wall cell that stopped the ray; the rest of the wall was not visited and
        // stays grey.
        if (cell.IsWall) return cell.IsOffered ? Red : Grey;
        return cell.IsOffered ? Blue : Dark;
    });
    DrawLine(picture, Yellow, from, end);
}

}  // namespace

// The order here is the order in the terminal and in the file. The number must match the entries:
// a larger one compiles but leaves a scene without a function to call.
const Scene Scenes[4] = {
    {"Shapes, filled by their own tests: circle, rectangle, ellipse, fan, strip, polygon; and from above:\n"
     "cylinder, fan, wall with round ends, wall with flat ends.",
     DrawShapes},
    {"The cheapest way around walls. Places that cannot reach each other have different colours.", DrawWay},
    {"What is near: the cells that a search looks into, the objects that it is offered (white), and those\n"
     "within its radius (yellow).",
     DrawNearObjects},
    {"A ray, and the cells that it is offered until one of them stops it.", DrawRay},
};

}  // namespace Varnis
