// The functions of a terrain's source and of its configuration.
#include <algorithm>

#include "framework/core/util/Colors.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Grids.h"
#include "framework/voxel/Terrain.schema.h"

namespace Varnis::Voxel::Data {

namespace {

Ref<Array<VoxelColorFlag>> Colors(std::initializer_list<std::uint32_t> colors) {
    auto flags = MakeRef<Array<VoxelColorFlag>>(static_cast<int>(colors.size()));
    std::ranges::transform(colors, flags->begin(), [](std::uint32_t color) {
        VoxelColorFlag flag;
        flag.Color = color;
        return flag;
    });
    return flags;
}

bool Contains(const Ref<Array<VoxelColorFlag>>& flags, std::uint32_t color) {
    return flags && std::ranges::find(*flags, color, &VoxelColorFlag::Color) != flags->end();
}

}  // namespace

std::string VoxelColorFlag::ToString() const {
    return FormatNumber(Color, "X8");
}

VoxelBuildConfig::VoxelBuildConfig()
    : ColorWalkable(Colors({0xFF00FF00})), ColorIgnore(Colors({0x00000000, 0xFF000000})) {}

bool VoxelBuildConfig::IsWalkableColor(std::uint32_t color) const {
    return AllWorkable || Contains(ColorWalkable, color);
}

bool VoxelBuildConfig::IsIgnoreColor(std::uint32_t color) const {
    return Contains(ColorIgnore, color);
}

std::string VoxelBuildConfig::ToString() const {
    return Format("StepIntercept={0}", StepIntercept);
}

Ref<VoxelTerrainData> VoxelTerrainData::Clip(int sx, int sy, int wc, int hc) const {
    auto part = MakeRef<VoxelTerrainData>();
    part->GridSize = GridSize;
    part->Grids = MakeRef<Array2D<Ref<Array<VoxelNodeData>>>>(wc, hc);
    CUtils::ArrayCopy2D(*Grids, sx, sy, *part->Grids, 0, 0, wc, hc);
    return part;
}

std::uint32_t VoxelTerrainData::FromARGB(int a, int r, int g, int b) {
    return Varnis::Colors::EncodeARGB(r & 0xFF, g & 0xFF, b & 0xFF, a & 0xFF);
}

}  // namespace Varnis::Voxel::Data
