// Terrains in files: the configuration as XML, the sizes, then all cells, then all links.
#include <algorithm>
#include <cmath>

#include "framework/io/xml/XmlObjectStream.h"
#include "framework/voxel/terrain/VoxelStream.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Varnis::Voxel::Data {

bool VoxelTerrain3D::IsGZip() const noexcept {
    return VoxelStream::IsGZip(flags_);
}

void VoxelTerrain3D::SetIsGZip(bool isGZip) noexcept {
    VoxelStream::SetGZip(flags_, isGZip);
}

void VoxelTerrain3D::Save(IO::OutputStream& outputT) const {
    VoxelStream::Save(outputT, FILE_HEAD, flags_, [this](IO::OutputStream& body) { SaveBody(body); });
}

void VoxelTerrain3D::SaveBody(IO::OutputStream& output) const {
    IO::PutXmlObject(output, cfg_);
    output.PutF32(gridCellSize_);
    output.PutS32(XCount());
    output.PutS32(YCount());
    output.PutS32(totalCellCount_);
    output.PutS32(totalLayerCount_);
    output.PutF32(resourceStartX_);
    output.PutF32(resourceStartY_);
    for (int x = XCount() - 1; x >= 0; --x) {
        for (int y = YCount() - 1; y >= 0; --y) {
            const VoxelCell* const cell = cells_(x, y);
            output.PutBool(cell != nullptr);
            if (cell == nullptr) continue;
            output.PutS32(cell->LayerCount());
            for (const VoxelLayer& layer : cell->Layers()) {
                output.PutF32(layer.Upward());
                output.PutF32(layer.Downward());
                output.PutU32(layer.Color());
            }
        }
    }
    ForEachLayers([&](const VoxelLayer& layer) { output.PutU8(layer.NextFlags()); });
}

VoxelTerrain3D::VoxelTerrain3D(IO::InputStream& inputT) {
    VoxelStream::Load(inputT, FILE_HEAD, flags_, [this](IO::InputStream& body) { LoadBody(body); });
}

void VoxelTerrain3D::LoadBody(IO::InputStream& input) {
    cfg_ = IO::GetXmlObject<Ref<VoxelBuildConfig>>(input);
    // Without a configuration in the file, the default one tells how high a step is.
    if (!cfg_) cfg_ = MakeRef<VoxelBuildConfig>();
    const float cellSize = input.GetF32();
    const int xCount = input.GetS32();
    const int yCount = input.GetS32();
    SetGrid(cellSize, xCount, yCount);
    const int cellCount = input.GetS32();
    const int layerCount = input.GetS32();
    resourceStartX_ = input.GetF32();
    resourceStartY_ = input.GetF32();
    for (int x = xCount - 1; x >= 0; --x) {
        cells_.SetColumn(x, memory_.AddColumn(YCount()));
        for (int y = yCount - 1; y >= 0; --y)
            if (input.GetBool()) LoadCell(input, x, y);
    }
    if (totalCellCount_ != cellCount || totalLayerCount_ != layerCount)
        throw InvalidDataException("The terrain has not as many layers as it says.");
    LoadLinks(input);
}

void VoxelTerrain3D::LoadCell(IO::InputStream& input, int x, int y) {
    const int layerCount = input.GetS32();
    VoxelCell& cell = memory_.AddCell(*this, x, y, layerCount);
    for (int i = 0; i < layerCount; ++i) {
        const float upward = input.GetF32();
        const float downward = input.GetF32();
        const std::uint32_t color = input.GetU32();
        if (std::isnan(upward) || std::isnan(downward)) throw InvalidDataException("A layer has no height.");
        memory_.AddLayer(cell, color, upward, downward);
    }
    cells_(x, y) = &cell;
    CountCell(cell);
}

void VoxelTerrain3D::LoadLinks(IO::InputStream& input) {
    const bool isFull = totalCellCount_ == XCount() * YCount();
    ForEachCells([&](const VoxelCell& cell) {
        const int x = cell.X();
        const int y = cell.Y();
        const bool isInside = isFull && x > 0 && y > 0 && x < XCount() - 1 && y < YCount() - 1;
        for (VoxelLayer& layer : cell.Layers()) {
            layer.nextFlags_ = input.GetU8();
            if (isInside) continue;
            for (const VoxelLayer::Next& next : VoxelLayer::NEXT_INDEX_TABLE)
                if ((layer.nextFlags_ & next.flag) != 0 && GetVoxelCell(x + next.ox, y + next.oy) == nullptr)
                    throw InvalidDataException("A layer is linked to a cell that is not there.");
        }
    });
}

}  // namespace Varnis::Voxel::Data
