#pragma once

#include "base/geometry/Rectangle.h"
#include "framework/core/collections/Visitors.h"
#include "zone/data/Definitions.schema.h"

// Visits the cells around a place of a zone, column by column, with action(terrain, column, row). The result
// is the range of cells that was searched: the first column and row, and the number of both.
namespace Orbel::Data::Helper::TerrainHelper {

using Action = Varnis::VisitorRef<Template::ZoneInfo&, std::int32_t, std::int32_t>;

// The cells whose centres lie within `radius`.
Geometry::Rectangle ForEachTerrainCenterRound(Template::ZoneInfo& terrain, float wx, float wy, float radius,
                                              Action action);
Geometry::Rectangle ForEachTerrainCenterRect(Template::ZoneInfo& terrain, float wx, float wy, float width,
                                             float height, Action action);

}  // namespace Orbel::Data::Helper::TerrainHelper
