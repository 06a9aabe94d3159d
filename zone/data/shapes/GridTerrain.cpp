/*
 * Finds the cells of a grid that a shape touches, or those it contains, and passes them to an
 * action. ForEachByShape chooses the method for the shape. Shapes with an area go through
 * RegionOf, which cuts their bounding box to the grid, and ForEachCell, which tests the cells in
 * it; a line is followed in small steps instead. An action that returns true ends the walk, and
 * that true is passed up to the caller.
 */
#include "zone/data/shapes/GridTerrain.h"

#include <algorithm>
#include <tuple>
#include <type_traits>

#include "base/geometry/CMath.h"
#include "base/geometry/VectorHelper.h"
#include "base/geometry/shapes/ShapeTests.h"
#include "zone/data/shapes/VisitShape.h"

namespace Orbel::Data::Misc {

using Geometry::Vector2;
namespace CMath = Varnis::CMath;

std::int32_t GridTerrain::CellOf(float place) const {
    // With a GridSize of 2, the place 5 lies in cell 2.
    return Varnis::TruncateTo<std::int32_t>(place / GridSize);
}

GridTerrain::Region GridTerrain::RegionOf(float minX, float minY, float maxX, float maxY) const {
    Region region{CellOf(minX), CellOf(minY), CellOf(maxX), CellOf(maxY)};
    NormalizeTerrainRegionByBlock(region.minX, region.minY, region.maxX, region.maxY);
    return region;
}

// Only the lower bounds are raised and only the upper ones lowered. A region outside the grid thus
// ends up with min above max, and loops over it do nothing: with XCount = 10, the cells 12 to 15
// become 12 to 9.
void GridTerrain::NormalizeTerrainRegionByBlock(std::int32_t& min_x, std::int32_t& min_y, std::int32_t& max_x,
                                                std::int32_t& max_y) const {
    min_x = std::max(min_x, 0);
    min_y = std::max(min_y, 0);
    max_x = std::min(max_x, XCount - 1);
    max_y = std::min(max_y, YCount - 1);
}

// Goes column by column. `fits` receives the left, top, right and bottom edges of a cell in
// places, not in cell numbers, and the action is called only for cells that it accepts.
template <class Fits>
bool GridTerrain::ForEachCell(const Region& region, Action action, Fits fits) const {
    for (std::int32_t x = region.minX; x <= region.maxX; ++x) {
        for (std::int32_t y = region.minY; y <= region.maxY; ++y) {
            const float left = static_cast<float>(x) * GridSize;
            const float top = static_cast<float>(y) * GridSize;
            if (fits(left, top, left + GridSize, top + GridSize) && action(x, y)) return true;
        }
    }
    return false;
}

bool GridTerrain::ForEachByShape(const IZoneShape& shape, bool include, Action action) const {
    return VisitShape(shape, [&]<class T>(const T& one) {
        if constexpr (std::is_same_v<T, ShapePoint>) {
            // A point or a line has no area and cannot contain a cell, so `include` yields nothing
            // for both.
            return !include && ForEachTerrainPoint(one, action);
        } else if constexpr (std::is_same_v<T, ShapeLine>) {
            return !include && ForEachTerrainLine(one, action);
        } else if constexpr (std::is_same_v<T, ShapeEllipse>) {
            return ForEachTerrainEllipse(one, include, action);
        } else if constexpr (std::is_same_v<T, ShapeRect>) {
            return ForEachTerrainRect(one, include, action);
        } else if constexpr (std::is_same_v<T, ShapeRound>) {
            return ForEachTerrainRound(one, include, action);
        } else {
            // This branch takes whatever class is left. A new shape in VisitShape needs a branch
            // of its own above.
            return ForEachTerrainStripWidth(one, include, action);
        }
    });
}

bool GridTerrain::ForEachTerrainPoint(const ShapePoint& point, Action action) const {
    const std::int32_t x = CellOf(point.x);
    const std::int32_t y = CellOf(point.y);
    return CMath::IsInRange(x, XCount) && CMath::IsInRange(y, YCount) && action(x, y);
}

bool GridTerrain::ForEachTerrainLine(const ShapeLine& line, Action action) const {
    return ForEachTerrainRayStep(line.sx, line.sy, line.dx, line.dy, action);
}

bool GridTerrain::ForEachTerrainRect(const ShapeRect& rect, bool include, Action action) const {
    const float right = rect.x + rect.w;
    const float bottom = rect.y + rect.h;
    return ForEachCell(
        RegionOf(rect.x, rect.y, right, bottom), action, [&](float x1, float y1, float x2, float y2) {
            // Without `include` no test is needed, since the region consists of just the cells
            // that the rectangle reaches. A cell that it meets only at the edge counts: with
            // GridSize = 5, a rectangle from 0 to 10 covers the cells 0 to 2.
            return !include || CMath::IncludeRectRect(rect.x, rect.y, right, bottom, x1, y1, x2, y2);
        });
}

bool GridTerrain::ForEachTerrainRound(const ShapeRound& round, bool include, Action action) const {
    const auto& [x, y, r] = std::tie(round.x, round.y, round.r);
    return ForEachCell(RegionOf(x - r, y - r, x + r, y + r), action,
                       [&](float x1, float y1, float x2, float y2) {
                           return include ? CMath::IncludeRoundRect(x, y, r, x1, y1, x2, y2)
                                          : CMath::IntersectRectRound(x1, y1, x2, y2, x, y, r);
                       });
}

bool GridTerrain::ForEachTerrainEllipse(const ShapeEllipse& ellipse, bool include, Action action) const {
    const auto& [x, y, rx, ry] = std::tie(ellipse.cx, ellipse.cy, ellipse.rx, ellipse.ry);
    return ForEachCell(RegionOf(x - rx, y - ry, x + rx, y + ry), action,
                       [&](float x1, float y1, float x2, float y2) {
                           return include ? CMath::IncludeEllipseRect(x, y, rx, ry, x1, y1, x2, y2)
                                          : CMath::IntersectRectEllipse(x1, y1, x2, y2, x, y, rx, ry);
                       });
}

bool GridTerrain::ForEachTerrainStripWidth(const ShapeStripWidth& strip, bool include, Action action) const {
    const auto corners = strip.ToPolyList();
    Vector2 min, max;
    CMath::ToBoundingBox(corners, min, max);
    const Region region = RegionOf(min.X, min.Y, max.X, max.Y);
    for (std::int32_t y = region.minY; y <= region.maxY; ++y) {
        // Regions of a single row make the walk go row by row, unlike the other shapes with an
        // area. The order matters to an action that stops at the first cell it likes.
        const Region row{region.minX, y, region.maxX, y};
        const bool isStopped = ForEachCell(row, action, [&](float x1, float y1, float x2, float y2) {
            return include ? CMath::IncludePolygonRect(corners, x1, y1, x2, y2)
                           : CMath::IntersectRectPolygon(x1, y1, x2, y2, corners);
        });
        if (isStopped) return true;
    }
    return false;
}

bool GridTerrain::ForEachTerrainRayStep(float x0, float y0, float x1, float y1, Action action) const {
    const float step = GridSize * 0.5F;
    // With a step of 0 or NaN the loop below would not advance.
    if (!(step > 0)) return false;
    const float direction = CMath::GetDegree(x0, y0, x1, y1);
    std::int32_t formerX = -1;
    std::int32_t formerY = -1;
    float rest = CMath::GetDistance(x0, y0, x1, y1);
    // The body runs before the length is checked, so a line of length 0 still visits the cell it
    // starts in.
    do {
        const std::int32_t x = CellOf(x0);
        const std::int32_t y = CellOf(y0);
        // The walk ends at the first place outside the grid. A line that starts outside therefore
        // visits no cells, even if it would enter the grid later.
        if (!CMath::IsInRange(x, XCount) || !CMath::IsInRange(y, YCount)) return false;
        if (x != formerX || y != formerY) {
            // The neighbours close the gap at a diagonal step: from (2,3) to (3,4) the action gets
            // (3,4), (2,4) and (3,3). On a straight step from (2,3) to (3,3) it gets (3,3), (2,3)
            // and (3,3) again, so the action must cope with repeated cells.
            if (action(x, y) || (formerX >= 0 && action(formerX, y)) || (formerY >= 0 && action(x, formerY)))
                return true;
        }
        formerX = x;
        formerY = y;
        Geometry::VectorHelper::MovePolar(x0, y0, direction, step);
        rest -= step;
    } while (rest > 0);
    return false;
}

}  // namespace Orbel::Data::Misc
