#pragma once

#include <string>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/threading/AtomicRangeValue.h"
#include "framework/core/threading/Monitor.h"
#include "framework/core/threading/Task.h"
#include "framework/voxel/terrain/IVoxelAstar.h"
#include "framework/voxel/terrain/TerrainFactory.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"
#include "framework/voxel/terrain/VoxelWorld.h"

namespace Varnis::Voxel::Data {

// Loads voxel worlds and keeps them until Clear; who still uses one keeps it alive. Any thread may ask. A
// derived class may choose other path finders.
//
// Requests that wait for the file come one after the other. One that does not wait may load a world a second
// time, and the later one stays in the cache.
class VoxelWorldManager : public Geometry::Terrain::TerrainFactory {
public:
    VoxelWorldManager() = default;

    // The factory in use, if it is such a manager. Otherwise one is made, which from then on is in use.
    static VoxelWorldManager& Instance();

    Ref<Geometry::Terrain::ITerrainWorld> GetOrCreateVoxelWorld(const std::string& path) override;
    Task<Ref<Geometry::Terrain::ITerrainWorld>> GetOrCreateVoxelWorldAsync(std::string path) override;

    // The path finder that follows in the stream. Null, and nothing is read, when none does.
    virtual Ref<IVoxelAstar> LoadVoxelAstar(const Ref<VoxelTerrain3D>& terrain, IO::InputStream& inputP);
    virtual Ref<IVoxelAstar> CreateVoxelAstar(const Ref<VoxelTerrain3D>& terrain,
                                              Concurrent::IRangeValue* progress);

    // Adds worlds under their paths. One that is there already raises DuplicateKeyException; those before it
    // stay.
    virtual void CacheAll(const HashMap<std::string, Ref<VoxelWorld>>& caches);
    void Clear();

private:
    Monitor lock_;
    HashMap<std::string, Ref<VoxelWorld>> cache_;
    // Ends with the last request that waits.
    Task<> lastTurn_;
};

}  // namespace Varnis::Voxel::Data
