#include "framework/voxel/models/ModelGrid.h"

#include <algorithm>
#include <limits>
#include <tuple>
#include <vector>

#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Varnis::Voxel::Models {

using Data::VoxelNodeData;
using Data::VoxelTerrainData;
using Geometry::Location3D;

Ref<VoxelTerrainData> MakeSourceGrid(const ModelFile& file, float unit) {
    // A small file can show its voxels any number of times, so their total is limited.
    constexpr std::int64_t most = std::int64_t{4} * Data::VoxelTerrain3D::MaxPlaces;
    if (file.Main != nullptr && file.Main->TotalVoxelCount > most)
        throw ArgumentException("No terrain has so many voxels.");
    std::vector<VisitCube> cubes;
    file.ForEachVoxels([&](const VisitCube& cube) { cubes.push_back(cube); });
    auto data = MakeRef<VoxelTerrainData>();
    data->GridSize = unit;
    if (cubes.empty()) return data;

    const auto [min, max] = file.GetTrimAABB();
    // Models may lie anywhere, so a length may be larger than an int.
    const auto length = [](int from, int to) {
        const std::int64_t count = std::int64_t{to} - from + 1;
        return static_cast<int>(std::min<std::int64_t>(count, std::numeric_limits<int>::max()));
    };
    data->XLength = length(min.X, max.X);
    data->YLength = length(min.Y, max.Y);
    Data::VoxelTerrain3D::CheckSize(unit, data->XLength, data->YLength);
    data->MaxX = unit * static_cast<float>(data->XLength);
    data->MaxY = unit * static_cast<float>(data->YLength);
    data->Grids = MakeRef<Array2D<Ref<Array<VoxelNodeData>>>>(data->XLength, data->YLength);

    // Column by column, from below.
    std::ranges::stable_sort(cubes, {}, [](const VisitCube& cube) {
        return std::tuple(cube.Position.X, cube.Position.Y, cube.Position.Z);
    });
    std::vector<VoxelNodeData> nodes;
    for (std::size_t i = 0; i < cubes.size(); ++i) {
        const Location3D& place = cubes[i].Position;
        const auto height = [&](std::int64_t z) { return unit * static_cast<float>(z - min.Z); };
        if (nodes.empty() || nodes.back().Upward < height(place.Z)) {
            nodes.emplace_back();
            nodes.back().Downward = height(place.Z);
        }
        nodes.back().Upward = height(std::int64_t{place.Z} + 1);
        nodes.back().Color = file.Main->Palette->Palette[cubes[i].ColorIndex].ARGB();
        const bool isLast =
            i + 1 == cubes.size() || cubes[i + 1].Position.X != place.X || cubes[i + 1].Position.Y != place.Y;
        if (!isLast) continue;
        auto column = MakeRef<Array<VoxelNodeData>>(static_cast<int>(nodes.size()));
        std::ranges::copy(nodes, column->begin());
        (*data->Grids)(place.X - min.X, place.Y - min.Y) = column;
        nodes.clear();
    }
    return data;
}

}  // namespace Varnis::Voxel::Models
