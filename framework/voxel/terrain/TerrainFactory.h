#pragma once

#include <string>

#include "framework/core/base/Ref.h"
#include "framework/core/threading/Task.h"
#include "framework/voxel/terrain/ITerrainWorld.h"

namespace Varnis::Geometry::Terrain {

// Returns worlds by the paths of their files. A path gives the same world for as long as the factory keeps
// it.
class TerrainFactory {
public:
    TerrainFactory(const TerrainFactory&) = delete;
    TerrainFactory& operator=(const TerrainFactory&) = delete;
    virtual ~TerrainFactory();

    // The factory that was made last, as long as it lives. Null if there is none.
    static TerrainFactory* Instance() noexcept;
    static void SetInstance(TerrainFactory* factory) noexcept;

    // Both raise an Exception if the file cannot be loaded.
    virtual Ref<ITerrainWorld> GetOrCreateVoxelWorld(const std::string& path) = 0;
    virtual Task<Ref<ITerrainWorld>> GetOrCreateVoxelWorldAsync(std::string path) = 0;

protected:
    TerrainFactory();
};

}  // namespace Varnis::Geometry::Terrain
