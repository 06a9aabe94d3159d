#pragma once

#include <cstdint>
#include <mutex>
#include <span>
#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/components/BitSet.h"
#include "framework/core/threading/AtomicRangeValue.h"
#include "framework/io/stream/InputStream.h"
#include "framework/spatial/astar/Astar.h"
#include "framework/voxel/paths/WayPointOf.h"
#include "framework/voxel/terrain/IVoxelAstar.h"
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

    int CloseAreaIndex() const override { return area_; }
    void SetCloseAreaIndex(int index) override { area_ = index; }
    Geometry::Vector3 Position() const override { return position_; }
    Geometry::Rectangle Range() const override { return {Layer.X(), Layer.Y(), 1, 1}; }
    // The more ways lead on from here and from its neighbours, the higher.
    float Weight() const override { return weight_; }

    // It has none.
    Value Tag() const override { Throw<NotSupportedException>(); }
    void SetTag(Value) override { Throw<NotSupportedException>(); }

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
    friend class VoxelAstar;
    friend class VoxelSceneGraph;

    std::span<const std::int32_t> Nexts() const noexcept { return {nexts_, nextCount_}; }
    // All nodes lie in one row.
    VoxelMapNode& NextAt(std::int32_t distance) const noexcept {
        return const_cast<VoxelMapNode*>(this)[distance];
    }

    Astar::ITempMapNode* record_ = nullptr;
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
class VoxelAstar : public Astar::Astar<VoxelMapNode, VoxelWayPoint>, public IVoxelAstar {
public:
    using FindPathParams = ::Varnis::Astar::FindPathParams;
    using ITerrainBlock = Geometry::Terrain::ITerrainBlock;
    using ITerrainWayPoint = Geometry::Terrain::ITerrainWayPoint;

    static constexpr std::string_view FILE_EXT = ".voxp";
    static constexpr std::string_view FILE_HEAD = "VOXP";

    // `progress`, if there is one, counts up to four steps for each layer.
    explicit VoxelAstar(Ref<VoxelTerrain3D> meta, Concurrent::IRangeValue* progress = nullptr);
    // Reads what Save has written. An Exception when it does not fit the terrain.
    VoxelAstar(Ref<VoxelTerrain3D> meta, IO::InputStream& inputP);
    void Save(IO::OutputStream& outputP) const override;

    const VoxelTerrain3D& Terrain3D() const { return *terrain_; }
    // How many nodes there are in an area. They are numbered from 1.
    int GetCloseAreaCount(int closeAreaIndex) const { return areaCounts_[closeAreaIndex]; }

    Ref<VoxelWayPoint> GenWayPoint(VoxelMapNode& node) override { return MakeRef<VoxelWayPoint>(node); }

    void ForEachNodes(VisitorRef<const IVoxelMapNode&> action) const override;
    const VoxelMapNode* GetMapNode(const VoxelLayer* src) const override;
    // Its weights come from the terrain alone.
    void CombineMesh(const Geometry::Triangles&, float) override {}

    Ref<ITerrainWayPoint> FindPathByPos(const Geometry::Vector3& srcP, const Geometry::Vector3& dstP,
                                        const FindPathParams* args = nullptr) override;
    Ref<ITerrainWayPoint> FindPathByLayer(ITerrainBlock* src, ITerrainBlock* dst,
                                          const FindPathParams* args = nullptr) override;
    // Ways lead from centre to centre, so the positions only serve to find what is missing.
    Ref<ITerrainWayPoint> FindPathByLayerPos(ITerrainBlock* src, const Geometry::Vector3& srcP,
                                             const Geometry::Vector3& dstP,
                                             const FindPathParams* args = nullptr) override;
    Ref<ITerrainWayPoint> FindPathByLayerPos(ITerrainBlock* src, const Geometry::Vector3& srcP,
                                             ITerrainBlock* dst, const Geometry::Vector3& dstP,
                                             const FindPathParams* args = nullptr) override;

protected:
    void SetTempNode(::Varnis::Astar::IMapNode& node, ::Varnis::Astar::ITempMapNode& temp) override {
        static_cast<VoxelMapNode&>(node).record_ = &temp;
    }
    ::Varnis::Astar::ITempMapNode* GetTempNode(const ::Varnis::Astar::IMapNode& node) const override {
        return static_cast<const VoxelMapNode&>(node).record_;
    }
    Ref<VoxelWayPoint> FindPathInternal(::Varnis::Astar::ITempMapNode& src_node,
                                        ::Varnis::Astar::ITempMapNode& dst_node,
                                        const FindPathParams* args) override;

private:
    std::vector<VoxelMapNode::Seed> LoadSeeds(IO::InputStream& input);

    const Ref<VoxelTerrain3D> terrain_;
    Ref<VoxelSceneGraph> graph_;
    ArrayList<int> areaCounts_;
    BitSet32 flags_;
    std::mutex searching_;
};

}  // namespace Varnis::Voxel::Data::PathFinder
