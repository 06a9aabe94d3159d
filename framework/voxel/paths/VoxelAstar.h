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

// A layer on which one can walk. A search looks at eight of them for each step, so one takes no more than a
// line of the processor's cache.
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
    // That of the present search.
    Astar::ITempMapNode* Record = nullptr;

    int CloseAreaIndex() const override { return area_; }
    void SetCloseAreaIndex(int index) override { area_ = index; }
    Geometry::Vector3 Position() const override { return position_; }
    Geometry::Rectangle Range() const override { return {Layer.X(), Layer.Y(), 1, 1}; }
    // The more ways lead on from here and from its neighbours, the higher.
    float Weight() const override { return weight_; }

    // It has none.
    Value Tag() const override { Throw<NotSupportedException>(); }
    void SetTag(Value) override { Throw<NotSupportedException>(); }

    bool IsNextTo(const VoxelMapNode& other) const { return Layer.ContainsNextNode(other.Layer); }
    int NextCount() const override { return nextCount_; }
    bool ForEachNext(VisitorRef<IMapNode&> action) const override;
    void ForEachNextLinks(
        VisitorRef<const IVoxelMapNode&, const VoxelLayer&, const VoxelLayer&> action) const override;

    bool TestCross(const IMapNode&) const override { return true; }
    // Squares of distances, which makes ways longer than they have to be.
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
    // All nodes lie in one row.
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

// Their order is that of VoxelTerrain3D::ForEachLayers.
class VoxelSceneGraph final : public Astar::IAstarGraph<VoxelMapNode> {
public:
    VoxelSceneGraph(const VoxelTerrain3D& terrain, const std::vector<VoxelMapNode::Seed>& seeds,
                    Concurrent::IRangeValue* progress);

    int TotalNodeCount() const override { return static_cast<int>(nodes_.size()); }
    void ForEachNodes(VisitorRef<VoxelMapNode&> action) const override;
    void Dispose() override {}

    // Null when there is none.
    VoxelMapNode* GetMapNode(const VoxelLayer& layer) const noexcept;

private:
    std::vector<VoxelMapNode> nodes_;
    // Of the neighbours of all nodes, how far away they lie in the row.
    std::vector<std::int32_t> nexts_;
    // The number of each cell's first node. What it holds for cells without nodes says nothing.
    Array2D<std::int32_t> firstNodes_;
};

// Finds ways from layer to layer. It looks at every one that could be on the way, so it suits small terrains
// and those with many obstacles. SpaceAstar is the usual path finder.
class VoxelAstar : public TerrainAstar<VoxelMapNode> {
public:
    static constexpr std::string_view FILE_EXT = ".voxp";
    static constexpr std::string_view FILE_HEAD = "VOXP";

    // `progress`, if there is one, counts up to four steps for each layer.
    explicit VoxelAstar(Ref<VoxelTerrain3D> meta, Concurrent::IRangeValue* progress = nullptr);
    // Reads what Save has written. An Exception when it does not fit the terrain.
    VoxelAstar(Ref<VoxelTerrain3D> meta, IO::InputStream& inputP);
    void Save(IO::OutputStream& outputP) const override;

    // How many nodes there are in an area. They are numbered from 1.
    int GetCloseAreaCount(int closeAreaIndex) const { return areaCounts_[closeAreaIndex]; }

    // Its weights come from the terrain alone.
    void CombineMesh(const Geometry::Triangles&, float) override {}

protected:
    VoxelMapNode* NodeOf(const VoxelLayer& layer) const override { return graph_->GetMapNode(layer); }
    // From centre to centre, whatever the positions.
    Ref<VoxelWayPoint> FindWay(const Place& from, const Place& to, const FindPathParams* args) override {
        return FindPath(from.node, to.node, args);
    }

private:
    std::vector<VoxelMapNode::Seed> LoadSeeds(IO::InputStream& input);

    Ref<VoxelSceneGraph> graph_;
    ArrayList<int> areaCounts_;
};

}  // namespace Varnis::Voxel::Data::PathFinder
