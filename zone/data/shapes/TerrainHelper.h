#pragma once

#include "base/geometry/Rectangle.h"
#include "framework/core/collections/Visitors.h"
#include "zone/data/Definitions.schema.h"

// What lies around a place of a zone. action(terrain, column, row) is called column by column. The result is
// the range of cells that was looked at: the first column and row, and how many of them.
namespace Orbel::Data::Helper::TerrainHelper {

using Action = Varnis::VisitorRef<Template::ZoneInfo&, std::int32_t, std::int32_t>;

// The cells whose centres lie within `radius`.
Geometry::Rectangle ForEachTerrainCenterRound(Template::ZoneInfo& terrain, float wx, float wy, float radius,
                                              Action action);
Geometry::Rectangle ForEachTerrainCenterRect(Template::ZoneInfo& terrain, float wx, float wy, float width,
                                             float height, Action action);

}  // namespace Orbel::Data::Helper::TerrainHelper
