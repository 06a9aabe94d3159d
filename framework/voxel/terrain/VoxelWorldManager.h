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

// Loads voxel worlds and keeps them until Clear; a world that is still held lives on. Any thread may ask. A
// derived class may choose other path finders.
//
// Requests by GetOrCreateVoxelWorldAsync run one after the other. GetOrCreateVoxelWorld does not wait for
// them, so it may load a world a second time; the later one stays in the cache.
class VoxelWorldManager : public Geometry::Terrain::TerrainFactory {
public:
    VoxelWorldManager();
    ~VoxelWorldManager() override;

    // The manager that was made last, as long as it lives. Otherwise one that this makes. Either becomes the
    // TerrainFactory in use only where there is none.
    static VoxelWorldManager& Instance();

    Ref<Geometry::Terrain::ITerrainWorld> GetOrCreateVoxelWorld(const std::string& path) override;
    Task<Ref<Geometry::Terrain::ITerrainWorld>> GetOrCreateVoxelWorldAsync(std::string path) override;

    // Reads the path finder that follows in the stream. Null if none follows; nothing is read then.
    virtual Ref<IVoxelAstar> LoadVoxelAstar(const Ref<VoxelTerrain3D>& terrain, IO::InputStream& inputP);
    virtual Ref<IVoxelAstar> CreateVoxelAstar(const Ref<VoxelTerrain3D>& terrain,
                                              Concurrent::IRangeValue* progress);

    // Adds worlds under their paths. Raises DuplicateKeyException if a path is there already; worlds before
    // it stay.
    virtual void CacheAll(const HashMap<std::string, Ref<VoxelWorld>>& caches);
    void Clear();

private:
    Monitor lock_;
    HashMap<std::string, Ref<VoxelWorld>> cache_;
    // Ends with the last asynchronous request.
    Task<> lastTurn_;
};

}  // namespace Varnis::Voxel::Data
