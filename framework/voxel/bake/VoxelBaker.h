#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/geometry/Vector4.h"
#include "framework/core/base/Ref.h"
#include "framework/core/collections/Visitors.h"
#include "framework/engine/tools/VoxelAABB.h"
#include "framework/voxel/Terrain.schema.h"

namespace Varnis::Engine3D::Voxel {

// Lengths are those of the scene. Layers are given by their names.
struct VoxelBakerConfig {
    // The side of a cell, and the height of the steps in which an object is searched for gaps.
    float width = 0.5F;
    float minHeight = 0.25F;
    // The height of the surface of a cell in which nothing stands.
    float minLevel = 0;
    // Rays begin this far above and below height 0.
    float raycastLimit = 2000;

    // Takes colours from the textures that are hit, if these can be read; otherwise from the layers.
    bool useMeshColor = true;
    // Also casts a box, which finds what lies between the rays of a cell.
    bool useBoxCast = true;
    // Also finds objects that show a mesh but have no collider.
    bool autoBindMeshCollider = true;

    // Layers that do not count, with commas between them. If this is empty, layer number 2 does not count.
    std::string ignoreLayers = "Ignore Raycast";
    std::string layerBaseLine = "BASE_VOXEL";
    std::string layerNavLayer = "NavLayer";
    std::string layerWater = "Water";
    std::string layerDummyLayer = "DummyLayer";
};

// Makes the source of a terrain from a scene. For each cell of a region, it finds out which objects stand
// there, how far down and up they reach, and which colours they have. X of the scene is X of the terrain, and
// Z is Y.
//
// `progress` gets what is being done, and how much is done as a share from 0 to 1. It ends the work by
// returning true.
class VoxelBaker {
public:
    using Progress = BreakPredicate<std::string_view, float>;

    // Raises ArgumentException for a cell or a step without a length.
    explicit VoxelBaker(VoxelBakerConfig config = {});

    // Null if `progress` has ended the work.
    Ref<Varnis::Voxel::Data::VoxelTerrainData> Bake(const VoxelAABB& region,
                                                    const Progress& progress = nullptr) const;

    // Writes the source as a text file, and packed beside it (".zip"). If `progress` ends the work, only
    // complete files remain. If `root` is null, an error is logged.
    void RunBakeToXml(const VoxelAABB* root, const std::string& outputPath,
                      const Progress& progress = nullptr) const;

    // ---- For code that works on with the nodes of a cell

    // These convert between 0xAARRGGBB and red, green, blue and alpha from 0 to 1.
    static std::uint32_t ColorToUint(const Geometry::Vector4& c);
    static Geometry::Vector4 UintToColor(std::uint32_t d);
    static std::uint8_t FloatToInt(float f);

    // Joins nodes that are less than 2 apart; the upper one gives surface and colour. Removes what lies below
    // `minLevel`, below water or below the base line, and extends the lowest node down to `minLevel`.
    static void MergeVoxels(std::vector<Varnis::Voxel::Data::VoxelNodeData>& voxels, float minLevel);
    // Removes node `i`. Afterwards the two indices refer to the same nodes as before, or are -1.
    static void Adjusts(std::vector<Varnis::Voxel::Data::VoxelNodeData>& voxels, int& water_index,
                        int& baseline, int i);

private:
    VoxelBakerConfig config_;
};

}  // namespace Varnis::Engine3D::Voxel
