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

// Lengths are those of the scene. Layers are known by their names.
struct VoxelBakerConfig {
    // Of a cell, and of the steps in which it looks upwards for gaps.
    float width = 0.5F;
    float minHeight = 0.25F;
    // Where a cell without anything has its surface.
    float minLevel = 0;
    // How far above and below the scene rays begin.
    float raycastLimit = 2000;

    // Colours come from the textures that are hit, and else from the layers.
    bool useMeshColor = true;
    // Also finds what lies between the rays of a cell.
    bool useBoxCast = true;
    // Counts what objects without a collider show.
    bool autoBindMeshCollider = true;

    // Those that do not count, with commas between them. Without any, it is the second one.
    std::string ignoreLayers = "Ignore Raycast";
    std::string layerBaseLine = "BASE_VOXEL";
    std::string layerNavLayer = "NavLayer";
    std::string layerWater = "Water";
    std::string layerDummyLayer = "DummyLayer";
};

// Makes the source of a terrain out of a scene. For each cell of a region it looks which objects stand there,
// from where to where they reach, and which colours they have. X of the scene is X of the terrain, and Z is
// Y.
//
// `progress` hears what is being done and how much of it is over; true ends the work.
class VoxelBaker {
public:
    using Progress = BreakPredicate<std::string_view, float>;

    // ArgumentException for a cell or a step without a length.
    explicit VoxelBaker(VoxelBakerConfig config = {});

    // Null when the work was ended.
    Ref<Varnis::Voxel::Data::VoxelTerrainData> Bake(const VoxelAABB& region,
                                                    const Progress& progress = nullptr) const;

    // The same as a text file, and packed beside it (".zip"). Work that is ended leaves only what is
    // complete. Without a region, an error is logged.
    void RunBakeToXml(const VoxelAABB* root, const std::string& outputPath,
                      const Progress& progress = nullptr) const;

    // ---- What those who work on with the nodes of a cell need

    // 0xAARRGGBB, from red, green, blue and alpha of 0 to 1.
    static std::uint32_t ColorToUint(const Geometry::Vector4& c);
    static Geometry::Vector4 UintToColor(std::uint32_t d);
    static std::uint8_t FloatToInt(float f);

    // Joins nodes that are less than 2 apart, the upper ones giving surface and colour. What lies below
    // `minLevel`, below water or below the base line goes, and the lowest node reaches down to `minLevel`.
    static void MergeVoxels(std::vector<Varnis::Voxel::Data::VoxelNodeData>& voxels, float minLevel);
    // Takes out node i. The two indices go on to mean the same nodes, or become -1.
    static void Adjusts(std::vector<Varnis::Voxel::Data::VoxelNodeData>& voxels, int& water_index,
                        int& baseline, int i);

private:
    VoxelBakerConfig config_;
};

}  // namespace Varnis::Engine3D::Voxel
