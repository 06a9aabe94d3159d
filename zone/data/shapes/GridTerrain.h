#pragma once

#include <cstdint>

#include "framework/core/collections/Visitors.h"
#include "zone/data/ZoneShapes.schema.h"

namespace Orbel::Data::Misc {

// A grid of squares that begins at (0, 0). The cell of a place is its coordinates divided by GridSize and
// truncated, so -0.5 lies in the first cell if GridSize is 1.
//
// Each ForEach function calls action(column, row) for the cells of a shape. It stops and returns true as soon
// as an action returns true. With `include` it visits only cells that lie completely in the shape, otherwise
// all cells that the shape touches.
struct GridTerrain {
    using Action = Varnis::VisitorRef<std::int32_t, std::int32_t>;

    std::int32_t XCount = 0;
    std::int32_t YCount = 0;
    float GridSize = 0;

    // With `include`, a point or a line has no cells, since none lies completely in it.
    bool ForEachByShape(const IZoneShape& shape, bool include, Action action) const;

    bool ForEachTerrainPoint(const ShapePoint& point, Action action) const;
    bool ForEachTerrainLine(const ShapeLine& line, Action action) const;
    bool ForEachTerrainRect(const ShapeRect& rect, bool include, Action action) const;
    bool ForEachTerrainRound(const ShapeRound& round, bool include, Action action) const;
    bool ForEachTerrainEllipse(const ShapeEllipse& ellipse, bool include, Action action) const;
    // Visits the cells row by row. The other functions go column by column.
    bool ForEachTerrainStripWidth(const ShapeStripWidth& strip, bool include, Action action) const;
    // Visits the cells from (x0, y0) to (x1, y1), or up to the edge of the grid. Between two cells that meet
    // at a corner it also visits their neighbours, so a cell may be visited several times.
    bool ForEachTerrainRayStep(float x0, float y0, float x1, float y1, Action action) const;

    // Cuts a range of cells to those that lie in the grid.
    void NormalizeTerrainRegionByBlock(std::int32_t& min_x, std::int32_t& min_y, std::int32_t& max_x,
                                       std::int32_t& max_y) const;

private:
    struct Region {
        std::int32_t minX, minY, maxX, maxY;
    };

    std::int32_t CellOf(float place) const;
    Region RegionOf(float minX, float minY, float maxX, float maxY) const;
    // Visits the cells of a region for whose corners fits(x1, y1, x2, y2) is true.
    template <class Fits>
    bool ForEachCell(const Region& region, Action action, Fits fits) const;
};

}  // namespace Orbel::Data::Misc
