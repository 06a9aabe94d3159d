#include "zone/data/shapes/TerrainHelper.h"

#include <algorithm>

#include "base/geometry/CMath.h"

namespace Orbel::Data::Helper::TerrainHelper {

namespace CMath = Varnis::CMath;

namespace {

// The cells within `reach` to both sides of a place, on one axis: the first one, and how many.
std::pair<std::int32_t, std::int32_t> Around(float place, float reach, std::int32_t cell,
                                             std::int32_t count) {
    const auto size = static_cast<float>(cell);
    const std::int32_t first = std::max(Varnis::TruncateTo<std::int32_t>((place - reach) / size), 0);
    const std::int32_t last = std::min(Varnis::TruncateTo<std::int32_t>((place + reach) / size), count - 1);
    return {first, static_cast<std::int32_t>(std::int64_t{last} - first + 1)};
}

template <class Visit>
Geometry::Rectangle ForEachCell(const Template::ZoneInfo& terrain, float wx, float wy, float reachX,
                                float reachY, Visit visit) {
    const auto [firstX, countX] = Around(wx, reachX, terrain.GridCellW, terrain.XCount);
    const auto [firstY, countY] = Around(wy, reachY, terrain.GridCellH, terrain.YCount);
    for (std::int32_t x = 0; x < countX; ++x)
        for (std::int32_t y = 0; y < countY; ++y) visit(firstX + x, firstY + y);
    return {firstX, firstY, countX, countY};
}

}  // namespace

Geometry::Rectangle ForEachTerrainCenterRound(Template::ZoneInfo& terrain, float wx, float wy, float radius,
                                              Action action) {
    return ForEachCell(terrain, wx, wy, radius, radius, [&](std::int32_t x, std::int32_t y) {
        const float centerX = (static_cast<float>(x) + 0.5F) * static_cast<float>(terrain.GridCellW);
        const float centerY = (static_cast<float>(y) + 0.5F) * static_cast<float>(terrain.GridCellH);
        if (CMath::GetDistance(wx, wy, centerX, centerY) <= radius) action(terrain, x, y);
    });
}

Geometry::Rectangle ForEachTerrainCenterRect(Template::ZoneInfo& terrain, float wx, float wy, float width,
                                             float height, Action action) {
    return ForEachCell(terrain, wx, wy, width / 2, height / 2,
                       [&](std::int32_t x, std::int32_t y) { action(terrain, x, y); });
}

}  // namespace Orbel::Data::Helper::TerrainHelper
