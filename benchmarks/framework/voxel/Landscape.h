#pragma once

#include "benchmarks/framework/spatial/astar/MapGraph.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Varnis::Voxel::Data {

// kSize × kSize cells with one layer each, which have the heights and colours that are asked for.
template <class Height, class Color>
Ref<VoxelTerrain3D> MakeLandscape(Height height, Color color) {
    VoxelTerrainData data;
    data.GridSize = 1;
    data.Grids = MakeRef<Array2D<Ref<Array<VoxelNodeData>>>>(kSize, kSize);
    for (int x = 0; x < kSize; ++x) {
        for (int y = 0; y < kSize; ++y) {
            auto column = MakeRef<Array<VoxelNodeData>>(1);
            VoxelNodeData& node = (*column)[0];
            node.Upward = height(x, y);
            node.Downward = node.Upward - 1;
            node.Color = color(x, y);
            (*data.Grids)(x, y) = column;
        }
    }
    const auto config = MakeRef<VoxelBuildConfig>();
    config->FlipY = false;
    config->AllWorkable = false;
    return MakeRef<VoxelTerrain3D>(data, config);
}

}  // namespace Varnis::Voxel::Data
