#pragma once

#include <string>

#include "framework/core/base/Ref.h"
#include "framework/core/threading/Task.h"
#include "framework/voxel/terrain/ITerrainWorld.h"

namespace Varnis::Geometry::Terrain {

// Gives worlds by the paths of their files; whoever asks for the same one gets the same world.
class TerrainFactory {
public:
    TerrainFactory(const TerrainFactory&) = delete;
    TerrainFactory& operator=(const TerrainFactory&) = delete;
    virtual ~TerrainFactory();

    // The one made last, as long as it lives. Null until somebody makes one.
    static TerrainFactory* Instance() noexcept;
    static void SetInstance(TerrainFactory* factory) noexcept;

    // A file that cannot be loaded raises an Exception.
    virtual Ref<ITerrainWorld> GetOrCreateVoxelWorld(const std::string& path) = 0;
    virtual Task<Ref<ITerrainWorld>> GetOrCreateVoxelWorldAsync(std::string path) = 0;

protected:
    TerrainFactory();
};

}  // namespace Varnis::Geometry::Terrain
