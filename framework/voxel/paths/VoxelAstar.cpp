#include "framework/voxel/paths/VoxelAstar.h"

#include <utility>

#include "framework/voxel/terrain/VoxelStream.h"

namespace Varnis::Voxel::Data::PathFinder {

// ---- Nodes

bool VoxelMapNode::ForEachNext(VisitorRef<IMapNode&> action) const {
    for (const std::int32_t next : Nexts())
        if (action(NextAt(next))) return true;
    return false;
}

void VoxelMapNode::ForEachNextLinks(
    VisitorRef<const IVoxelMapNode&, const VoxelLayer&, const VoxelLayer&> action) const {
    for (const std::int32_t next : Nexts())
        if (action(NextAt(next), Layer, NextAt(next).Layer)) return;
}

VoxelSceneGraph::VoxelSceneGraph(const VoxelTerrain3D& terrain, const std::vector<VoxelMapNode::Seed>& seeds,
                                 Concurrent::IRangeValue* progress)
    : nodes_(seeds.begin(), seeds.end()), firstNodes_(terrain.XCount(), terrain.YCount()) {
    std::size_t links = 0;
    for (std::size_t i = nodes_.size(); i-- > 0;) {
        const VoxelLayer& layer = nodes_[i].Layer;
        firstNodes_(layer.X(), layer.Y()) = static_cast<std::int32_t>(i);
        links += static_cast<std::size_t>(layer.GetNextNodeCount());
    }
    // Nodes point into this list, so it must not grow later.
    nexts_.reserve(links);
    for (VoxelMapNode& node : nodes_) {
        node.nexts_ = nexts_.data() + nexts_.size();
        node.Layer.ForEachNextNodes([&](const VoxelLayer& layer) {
            const VoxelMapNode* const next = GetMapNode(layer);
            if (next == nullptr) return;
            nexts_.push_back(static_cast<std::int32_t>(next - &node));
            ++node.nextCount_;
        });
        if (progress != nullptr) progress->Add(1);
    }
}

void VoxelSceneGraph::ForEachNodes(VisitorRef<VoxelMapNode&> action) const {
    for (const VoxelMapNode& node : nodes_)
        if (action(const_cast<VoxelMapNode&>(node))) return;
}

VoxelMapNode* VoxelSceneGraph::GetMapNode(const VoxelLayer& layer) const noexcept {
    // The nodes of a cell follow each other, in the order of their layers.
    const VoxelCell* const cell = &layer.OwnerCell();
    for (std::size_t i = static_cast<std::size_t>(firstNodes_(cell->X(), cell->Y()));
         i < nodes_.size() && &nodes_[i].Layer.OwnerCell() == cell; ++i)
        if (&nodes_[i].Layer == &layer) return const_cast<VoxelMapNode*>(&nodes_[i]);
    return nullptr;
}

// ---- The path finder

VoxelAstar::VoxelAstar(Ref<VoxelTerrain3D> meta, Concurrent::IRangeValue* progress)
    : TerrainAstar(std::move(meta)) {
    if (progress != nullptr) progress->Reset(std::int64_t{4} * terrain_->TotalLayerCount());
    std::vector<VoxelMapNode::Seed> seeds;
    terrain_->ForEachLayers([&](VoxelLayer& layer) {
        if (progress != nullptr) progress->Add(1);
        if (!terrain_->IsWalkable(layer)) return;
        int weight = layer.GetNextNodeCount();
        layer.ForEachNextNodes([&](const VoxelLayer& next) { weight += next.GetNextNodeCount() - 1; });
        seeds.push_back({&layer, static_cast<float>(weight), 0});
    });
    graph_ = MakeRef<VoxelSceneGraph>(*terrain_, seeds, progress);
    areaCounts_ = InitCloseArea(*graph_, progress);
    InitGraph(graph_);
    if (progress != nullptr) progress->Add(terrain_->TotalLayerCount());
    SetIsGZip(terrain_->IsGZip());
}

VoxelAstar::VoxelAstar(Ref<VoxelTerrain3D> meta, IO::InputStream& inputP) : TerrainAstar(std::move(meta)) {
    std::vector<VoxelMapNode::Seed> seeds;
    VoxelStream::Load(inputP, FILE_HEAD, flags_, [&](IO::InputStream& body) { seeds = LoadSeeds(body); });
    graph_ = MakeRef<VoxelSceneGraph>(*terrain_, seeds, nullptr);
    InitGraph(graph_);
}

std::vector<VoxelMapNode::Seed> VoxelAstar::LoadSeeds(IO::InputStream& input) {
    // A landscape may have more areas than a list in a stream has elements.
    const int areaCount = input.GetVS32();
    for (int i = 0; i < areaCount; ++i) areaCounts_.Add(input.GetS32());
    std::vector<VoxelMapNode::Seed> seeds;
    terrain_->ForEachLayers([&](VoxelLayer& layer) {
        if (!input.GetBool()) return;
        const int index = input.GetS32();
        const float weight = input.GetF32();
        const int area = input.GetS32();
        if (std::cmp_not_equal(index, seeds.size()) || area < 1 || area >= areaCount)
            throw InvalidDataException("The path finder has another order than its terrain.");
        seeds.push_back({&layer, weight, area});
    });
    return seeds;
}

void VoxelAstar::Save(IO::OutputStream& outputP) const {
    VoxelStream::Save(outputP, FILE_HEAD, flags_, [this](IO::OutputStream& body) {
        body.PutVS32(areaCounts_.Count());
        for (const int count : areaCounts_) body.PutS32(count);
        int index = 0;
        terrain_->ForEachLayers([&](const VoxelLayer& layer) {
            const VoxelMapNode* const node = graph_->GetMapNode(layer);
            body.PutBool(node != nullptr);
            if (node == nullptr) return;
            body.PutS32(index++);
            body.PutF32(node->Weight());
            body.PutS32(node->CloseAreaIndex());
        });
    });
}

}  // namespace Varnis::Voxel::Data::PathFinder
