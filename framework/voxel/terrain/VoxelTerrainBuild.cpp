// Builds a terrain from a source grid.
#include <algorithm>
#include <cmath>
#include <span>
#include <utility>
#include <vector>

#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Varnis::Voxel::Data {

namespace {

// Makes the layers of one column from its source.
class ColumnBuild {
public:
    explicit ColumnBuild(const VoxelBuildConfig& cfg) : cfg_(cfg) {}

    // Returns the layers from the ground up. Empty if the column gets no cell.
    const std::vector<VoxelNodeData>& CombineLayers(std::span<VoxelNodeData> source) {
        layers_.clear();
        if (source.empty() || (source.size() == 1 && cfg_.IsIgnoreColor(source.front().Color)))
            return layers_;
        nodes_.clear();
        for (VoxelNodeData& node : source) {
            CheckHeights(node);
            nodes_.push_back(&node);
        }
        std::ranges::stable_sort(nodes_, {}, &VoxelNodeData::Downward);
        for (VoxelNodeData* const node : nodes_) {
            Shape(*node);
            CheckHeights(*node);
            if (layers_.empty() || !TryCombine(layers_.back(), *node)) layers_.push_back(*node);
        }
        return layers_;
    }

private:
    // A height that is not a number cannot be sorted.
    static void CheckHeights(const VoxelNodeData& node) {
        if (std::isnan(node.Upward) || std::isnan(node.Downward)) throw InvalidDataException("层级错误[]");
    }

    void Shape(VoxelNodeData& node) const {
        if (cfg_.ClipHorizon) {
            node.Upward = std::max(node.Upward, cfg_.ClipHorizonAltitude);
            node.Downward = std::max(node.Downward, cfg_.ClipHorizonAltitude);
        }
        const float height = std::max(cfg_.VoxelMinHeight, 0.0F);
        if (node.Upward - node.Downward < height) node.Downward = node.Upward - height;
    }

    // Lets the lower layer grow up to the surface of the next one if they are close.
    bool TryCombine(VoxelNodeData& lower, const VoxelNodeData& upper) const {
        if (lower.Upward + std::max(cfg_.VoxelMinDistance, 0.0F) < upper.Downward) return false;
        switch (cfg_.CombineDir) {
            case VoxelCombineDirection::Up:
                lower.Color = upper.Color;
                break;
            case VoxelCombineDirection::Down:
                break;
            case VoxelCombineDirection::UpSameColor:
            case VoxelCombineDirection::DownSameColor:
                if (lower.Color != upper.Color) return false;
                break;
            default:
                return false;
        }
        lower.Upward = upper.Upward;
        return true;
    }

    const VoxelBuildConfig& cfg_;
    std::vector<VoxelNodeData*> nodes_;
    std::vector<VoxelNodeData> layers_;
};

}  // namespace

VoxelTerrain3D::VoxelTerrain3D(VoxelTerrainData& data, Ref<VoxelBuildConfig> cfg,
                               Concurrent::IRangeValue* progress)
    : cfg_(std::move(cfg)), resourceStartX_(data.MinX), resourceStartY_(data.MinY) {
    SetIsGZip(cfg_->IsGZip);
    SetGrid(data.GridSize, data.XCount(), data.YCount());
    if (progress != nullptr) progress->SetRange(0, std::int64_t{2} * XCount() * YCount(), 0);

    ColumnBuild column(*cfg_);
    for (int x = XCount() - 1; x >= 0; --x) {
        cells_.SetColumn(x, memory_.AddColumn(YCount()));
        for (int y = YCount() - 1; y >= 0; --y) {
            if (progress != nullptr) progress->Add(1);
            const Ref<Array<VoxelNodeData>>& source = (*data.Grids)(x, cfg_->FlipY ? YCount() - 1 - y : y);
            if (!source) continue;
            const std::vector<VoxelNodeData>& layers = column.CombineLayers(source->AsSpan());
            if (layers.empty()) continue;
            VoxelCell& cell = memory_.AddCell(*this, x, y, static_cast<int>(layers.size()));
            for (const VoxelNodeData& layer : layers)
                memory_.AddLayer(cell, layer.Color, layer.Upward, layer.Downward);
            cells_(x, y) = &cell;
            CountCell(cell);
        }
    }
    for (int x = XCount() - 1; x >= 0; --x) {
        for (int y = YCount() - 1; y >= 0; --y) {
            if (progress != nullptr) progress->Add(1);
            if (const VoxelCell* const cell = cells_(x, y))
                for (VoxelLayer& layer : cell->Layers())
                    for (const VoxelLayer::Next& next : VoxelLayer::NEXT_INDEX_TABLE)
                        if (GetNextStep(layer, next.ox, next.oy) != nullptr) layer.nextFlags_ |= next.flag;
        }
    }
}

}  // namespace Varnis::Voxel::Data
