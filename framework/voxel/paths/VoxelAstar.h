#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/threading/AtomicRangeValue.h"
#include "framework/io/stream/InputStream.h"
#include "framework/spatial/astar/Astar.h"
#include "framework/voxel/paths/TerrainAstar.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Varnis::Voxel::Data::PathFinder {

// A layer on which one can walk. A search looks at eight of these nodes for each step, so each takes no more
// than a line of the processor's cache.
class alignas(64) VoxelMapNode final : public Astar::IMapNode, public IVoxelMapNode {
public:
    struct Seed {
        VoxelLayer* layer;
        float weight;
        int area;
    };
    explicit VoxelMapNode(const Seed& seed)
        : Layer(*seed.layer), weight_(seed.weight), area_(seed.area), position_(Layer.UpwardCenterPos()) {}

    VoxelLayer& Layer;
    // The record of this node in the current search.
    Astar::ITempMapNode* Record = nullptr;

    int CloseAreaIndex() const override { return area_; }
    void SetCloseAreaIndex(int index) override { area_ = index; }
    Geometry::Vector3 Position() const override { return position_; }
    Geometry::Rectangle Range() const override { return {Layer.X(), Layer.Y(), 1, 1}; }
    // Grows with the number of ways that lead on from here and from the neighbours.
    float Weight() const override { return weight_; }

    // A node has no tag.
    Value Tag() const override { Throw<NotSupportedException>(); }
    void SetTag(Value) override { Throw<NotSupportedException>(); }

    bool IsNextTo(const VoxelMapNode& other) const { return Layer.ContainsNextNode(other.Layer); }
    int NextCount() const override { return nextCount_; }
    bool ForEachNext(VisitorRef<IMapNode&> action) const override;
    void ForEachNextLinks(
        VisitorRef<const IVoxelMapNode&, const VoxelLayer&, const VoxelLayer&> action) const override;

    bool TestCross(const IMapNode&) const override { return true; }
    // Costs are squares of distances, divided by the weight. This makes ways longer than necessary.
    float GetFatherG(const IMapNode& father) const override { return GetTargetH(father); }
    float GetTargetH(const IMapNode& target) const override {
        return Geometry::Vector3::DistanceSquared(position_,
                                                  static_cast<const VoxelMapNode&>(target).position_) /
               weight_;
    }
    void Dispose() override {}

private:
    friend class VoxelSceneGraph;

    std::span<const std::int32_t> Nexts() const noexcept { return {nexts_, nextCount_}; }
    // All nodes stand in one row. `distance` counts from this one.
    VoxelMapNode& NextAt(std::int32_t distance) const noexcept {
        return const_cast<VoxelMapNode*>(this)[distance];
    }

    const std::int32_t* nexts_ = nullptr;
    float weight_;
    int area_;
    Geometry::Vector3 position_;
    std::uint8_t nextCount_ = 0;
};

using VoxelWayPoint = WayPointOf<VoxelMapNode>;

// The nodes stand in the order of VoxelTerrain3D::ForEachLayers.
class VoxelSceneGraph final : public Astar::IAstarGraph<VoxelMapNode> {
public:
    VoxelSceneGraph(const VoxelTerrain3D& terrain, const std::vector<VoxelMapNode::Seed>& seeds,
                    Concurrent::IRangeValue* progress);

    int TotalNodeCount() const override { return static_cast<int>(nodes_.size()); }
    void ForEachNodes(VisitorRef<VoxelMapNode&> action) const override;
    void Dispose() override {}

    // Null if the layer has no node.
    VoxelMapNode* GetMapNode(const VoxelLayer& layer) const noexcept;

private:
    std::vector<VoxelMapNode> nodes_;
    // How far away the neighbours of all nodes stand in the row.
    std::vector<std::int32_t> nexts_;
    // The index of each cell's first node. Has no meaning for cells without nodes.
    Array2D<std::int32_t> firstNodes_;
};

// Finds ways from layer to layer. It looks at every layer that could be on the way, so it suits small
// terrains and those with many obstacles. SpaceAstar is the usual path finder.
class VoxelAstar : public TerrainAstar<VoxelMapNode> {
public:
    static constexpr std::string_view FILE_EXT = ".voxp";
    static constexpr std::string_view FILE_HEAD = "VOXP";

    // `progress` may be null. It counts up to four steps for each layer.
    explicit VoxelAstar(Ref<VoxelTerrain3D> meta, Concurrent::IRangeValue* progress = nullptr);
    // Reads what Save has written. Raises an Exception if that does not fit the terrain.
    VoxelAstar(Ref<VoxelTerrain3D> meta, IO::InputStream& inputP);
    void Save(IO::OutputStream& outputP) const override;

    // The number of nodes in an area. Areas are numbered from 1.
    int GetCloseAreaCount(int closeAreaIndex) const { return areaCounts_[closeAreaIndex]; }

    using TerrainAstar::FindPathByLayerPos;
    // Begins at the layer below `srcP`, whatever `src` is.
    Ref<ITerrainWayPoint> FindPathByLayerPos(ITerrainBlock* /*src*/, const Vector3& srcP, const Vector3& dstP,
                                             const FindPathParams* args = nullptr) override {
        return FindPathByPos(srcP, dstP, args);
    }

    // Does nothing, since the weights come from the terrain alone.
    void CombineMesh(const Geometry::Triangles&, float) override {}

protected:
    VoxelMapNode* NodeOf(const VoxelLayer& layer) const override { return graph_->GetMapNode(layer); }
    // Leads from centre to centre, whatever the positions are.
    Ref<VoxelWayPoint> FindWay(const Place& from, const Place& to, const FindPathParams* args) override {
        return FindPath(from.node, to.node, args);
    }

private:
    std::vector<VoxelMapNode::Seed> LoadSeeds(IO::InputStream& input);

    Ref<VoxelSceneGraph> graph_;
    ArrayList<int> areaCounts_;
};

}  // namespace Varnis::Voxel::Data::PathFinder
