#pragma once

#include <cstdint>

#include "framework/core/collections/Visitors.h"
#include "zone/data/ZoneShapes.schema.h"

namespace Orbel::Data::Misc {

// Squares side by side, from the place (0, 0) on. A place belongs to the cell of its coordinates without
// their fractions: -0.5 lies in the first one.
//
// Each walk calls action(column, row) for the cells of a shape, and ends with true as soon as one answers
// true. With `include` these are the cells that lie in the shape as a whole, without it those that it
// touches.
struct GridTerrain {
    using Action = Varnis::VisitorRef<std::int32_t, std::int32_t>;

    std::int32_t XCount = 0;
    std::int32_t YCount = 0;
    float GridSize = 0;

    // No cell lies in a point or a line as a whole.
    bool ForEachByShape(const IZoneShape& shape, bool include, Action action) const;

    bool ForEachTerrainPoint(const ShapePoint& point, Action action) const;
    bool ForEachTerrainLine(const ShapeLine& line, Action action) const;
    bool ForEachTerrainRect(const ShapeRect& rect, bool include, Action action) const;
    bool ForEachTerrainRound(const ShapeRound& round, bool include, Action action) const;
    bool ForEachTerrainEllipse(const ShapeEllipse& ellipse, bool include, Action action) const;
    // Row by row, the others column by column.
    bool ForEachTerrainStripWidth(const ShapeStripWidth& strip, bool include, Action action) const;
    // From the first point to the second, or to where the grid ends. Between two cells that meet at a corner
    // it also visits their neighbours, so a cell may come several times.
    bool ForEachTerrainRayStep(float x0, float y0, float x1, float y1, Action action) const;

    // Leaves what lies in the grid.
    void NormalizeTerrainRegionByBlock(std::int32_t& min_x, std::int32_t& min_y, std::int32_t& max_x,
                                       std::int32_t& max_y) const;

private:
    struct Region {
        std::int32_t minX, minY, maxX, maxY;
    };

    std::int32_t CellOf(float place) const;
    Region RegionOf(float minX, float minY, float maxX, float maxY) const;
    // Those of a region for which fits(x1, y1, x2, y2) holds.
    template <class Fits>
    bool ForEachCell(const Region& region, Action action, Fits fits) const;
};

}  // namespace Orbel::Data::Misc
