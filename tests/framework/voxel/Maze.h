#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Varnis::Voxel::Data {

using Rows = std::vector<std::string_view>;

// The layers of a cell, by its sign in the map. Each has the heights of its surface and its underside.
inline std::vector<std::pair<float, float>> LayersOf(char sign) {
    switch (sign) {
        case ' ':
            return {};
        case '#':
            return {{9, -1}};  // a wall
        case '=':
            return {{0, -1}, {4, 3}};  // a bridge over a road
        case 'c':
            return {{0, -1}, {3.5F, 2.5F}};  // a low ceiling
        case 'd':
            return {{-3, -5}};  // a ditch
        case 's':
            return {{0.8F, -1}};  // low enough to step on; "t" is too high
        case 't':
            return {{1.2F, -1}};
        case '.':
            return {{0, -1}};
        default:
            return {{static_cast<float>(sign - '0'), -1}};
    }
}

// A grid with cells of size 1. x grows to the right, y with the rows.
inline Ref<VoxelTerrainData> MakeSource(const Rows& rows) {
    auto data = MakeRef<VoxelTerrainData>();
    data->GridSize = 1;
    const int width = static_cast<int>(rows.front().size());
    data->Grids = MakeRef<Array2D<Ref<Array<VoxelNodeData>>>>(width, static_cast<int>(rows.size()));
    for (int y = 0; y < data->YCount(); ++y) {
        for (int x = 0; x < width; ++x) {
            std::vector<VoxelNodeData> nodes;
            for (const auto& [upward, downward] :
                 LayersOf(rows[static_cast<std::size_t>(y)][static_cast<std::size_t>(x)])) {
                VoxelNodeData& node = nodes.emplace_back();
                node.Color = 0xFF00FF00;
                node.Upward = upward;
                node.Downward = downward;
            }
            auto column = MakeRef<Array<VoxelNodeData>>(static_cast<int>(nodes.size()));
            std::ranges::copy(nodes, column->begin());
            (*data->Grids)(x, y) = column;
        }
    }
    return data;
}

inline Ref<VoxelTerrain3D> MakeTerrain(const Rows& rows,
                                       const std::function<void(VoxelBuildConfig&)>& configure = nullptr) {
    const auto config = MakeRef<VoxelBuildConfig>();
    config->FlipY = false;
    if (configure) configure(*config);
    return MakeRef<VoxelTerrain3D>(*MakeSource(rows), config);
}

// The way from the left to the lower right leads over the bridge, round the ditch, and back under the bridge.
inline const Rows kMaze = {
    "################",  //
    "#######....d...#",  //
    "#######..#...#.#",  //
    "#######..#####.#",  //
    "#######..#####.#",  //
    "#.12344==4321..#",  //
    "#######..#######",  //
    "#######..#######",  //
    "#######..#######",  //
    "#######..c.....#",  //
    "################",
};
inline constexpr Geometry::Vector3 kMazeStart{1.5F, 5.5F, 0};
inline constexpr Geometry::Vector3 kMazeEnd{14.5F, 9.5F, 0};

}  // namespace Varnis::Voxel::Data
