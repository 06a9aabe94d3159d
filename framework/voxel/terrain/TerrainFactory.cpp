/*
 * Holds the current factory in one atomic pointer, which construction overwrites and SetInstance
 * may replace.
 */
#include "framework/voxel/terrain/TerrainFactory.h"

#include <atomic>

namespace Varnis::Geometry::Terrain {

namespace {
std::atomic<TerrainFactory*> instance{nullptr};
}  // namespace

TerrainFactory::TerrainFactory() {
    SetInstance(this);
}

TerrainFactory::~TerrainFactory() {
    TerrainFactory* self = this;
    // Clears the pointer only if it still names this factory, so a newer one stays.
    instance.compare_exchange_strong(self, nullptr);
}

TerrainFactory* TerrainFactory::Instance() noexcept {
    return instance;
}

void TerrainFactory::SetInstance(TerrainFactory* factory) noexcept {
    instance = factory;
}

}  // namespace Varnis::Geometry::Terrain
