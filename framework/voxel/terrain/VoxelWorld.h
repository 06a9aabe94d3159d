#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/components/BitSet.h"
#include "framework/core/threading/Task.h"
#include "framework/core/types/Value.h"
#include "framework/voxel/terrain/ITerrainWorld.h"
#include "framework/voxel/terrain/IVoxelAstar.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Varnis::Voxel::Data {

// A terrain and its path finder, kept in one file. Made by MakeRef, since bodies hold their world.
//
// A broken file raises an Exception.
class VoxelWorld : public Geometry::Terrain::ITerrainWorld, public std::enable_shared_from_this<VoxelWorld> {
public:
    using ITerrainAgent = Geometry::Terrain::ITerrainAgent;
    using ITerrainBlock = Geometry::Terrain::ITerrainBlock;

    static constexpr std::string_view FILE_EXT = ".voxw";
    static constexpr std::string_view FILE_HEAD = "VOXW";

    // `pathFinder` may be null.
    VoxelWorld(std::string_view fileName, Ref<VoxelTerrain3D> terrain, Ref<IVoxelAstar> pathFinder);
    explicit VoxelWorld(IO::InputStream& input);
    // The stream has to be able to move back.
    void Save(IO::OutputStream& output) const;

    static Ref<VoxelWorld> LoadFromBin(std::span<const std::uint8_t> bin);
    static Ref<VoxelWorld> LoadFromStream(Ref<IO::Stream> stream);
    // `voxFile` is the path of a resource, see Resource.h.
    static Ref<VoxelWorld> LoadFromFile(const std::string& voxFile);
    // Reads and unpacks on other threads.
    static Task<Ref<VoxelWorld>> LoadFromFileAsync(std::string voxFile);
    static std::vector<std::uint8_t> SaveToBin(const VoxelWorld& world);
    static void SaveToFile(const VoxelWorld& world, const std::string& voxFilePath);

    // The name of the file without folders.
    Text FileName;
    // Further data that goes with the world. Null if its file has none.
    Ref<HashMap<Text, Value>> Attributes;

    // False if there is no such attribute; `value` is then T(). Raises InvalidCastException if it has another
    // type.
    template <class T>
    bool TryGetAttributeAs(const Text& key, T& value) const {
        Value attribute;
        const bool found = Attributes && Attributes->TryGetValue(key, attribute);
        value = attribute.IsNull() ? T() : attribute.As<T>();
        return found;
    }

    VoxelTerrain3D* Terrain() const override { return terrain_.Get(); }
    IVoxelAstar* PathFinder() const override { return pathFinder_.Get(); }

    Ref<ITerrainAgent> CreateAgent() override;
    Ref<ITerrainAgent> CreateAgent(const Geometry::Vector3& pos) override;
    Ref<ITerrainAgent> CreateAgent(ITerrainBlock& pos) override;

    ITerrainBlock* FindNearRandomMoveableNode(Random& random, ITerrainAgent& src, float radius) override;
    ITerrainBlock* FindNearRandomMoveableNodeRect(Random& random, ITerrainAgent& src, float width,
                                                  float height) override;
    ITerrainBlock* FindNearRandomMoveableNode(Random& random, ITerrainBlock& src, float radius) override;
    ITerrainBlock* FindNearRandomMoveableNodeRect(Random& random, ITerrainBlock& src, float width,
                                                  float height) override;
    ITerrainBlock* FindNearRandomMoveableNode(Random& random, const Geometry::Vector3& src,
                                              float radius) override;
    ITerrainBlock* FindNearRandomMoveableNodeRect(Random& random, const Geometry::Vector3& src, float width,
                                                  float height) override;

private:
    Ref<ITerrainAgent> Entered(Ref<ITerrainAgent> agent);

    BitSet32 flags_;
    Ref<VoxelTerrain3D> terrain_;
    Ref<IVoxelAstar> pathFinder_;
};

}  // namespace Varnis::Voxel::Data
