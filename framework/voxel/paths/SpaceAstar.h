#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/threading/AtomicRangeValue.h"
#include "framework/io/stream/InputStream.h"
#include "framework/spatial/astar/Astar.h"
#include "framework/voxel/paths/TerrainAstar.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Varnis::Voxel::Data::PathFinder {

// A rectangle of cells with one layer in each, in which one can walk anywhere.
class SpaceMapNode final : public Astar::IMapNode, public IVoxelMapNode {
public:
    // A link to a neighbour: a layer on this side, and the one next to it on the other side.
    struct Link {
        SpaceMapNode* next;
        VoxelLayer* thisLink;
        VoxelLayer* nextLink;
    };
    struct Seed {
        VoxelLayer* root;
        int xcount;
        int ycount;
        Geometry::Vector3 position;
        int area;
        float weight;
    };
    explicit SpaceMapNode(const Seed& seed)
        : root_(*seed.root),
          xcount_(static_cast<std::int16_t>(seed.xcount)),
          ycount_(static_cast<std::int16_t>(seed.ycount)),
          position_(seed.position),
          area_(seed.area),
          weight_(seed.weight) {}

    // The record of this node in the current search.
    Astar::ITempMapNode* Record = nullptr;

    // The layer with the lowest X and Y.
    VoxelLayer& Root() const noexcept { return root_; }
    int XCount() const noexcept { return xcount_; }
    int YCount() const noexcept { return ycount_; }
    Geometry::Rectangle Range() const override { return {root_.X(), root_.Y(), xcount_, ycount_}; }

    int CloseAreaIndex() const override { return area_; }
    void SetCloseAreaIndex(int index) override { area_ = index; }
    Geometry::Vector3 Position() const override { return position_; }
    float Weight() const override { return weight_; }

    // A space has no tag.
    Value Tag() const override { Throw<NotSupportedException>(); }
    void SetTag(Value) override { Throw<NotSupportedException>(); }

    std::span<const Link> Links() const noexcept { return links_; }
    // Null if `next` is no neighbour.
    const Link* FindLink(const SpaceMapNode& next) const noexcept;

    bool IsNextTo(const SpaceMapNode& other) const { return FindLink(other) != nullptr; }
    int NextCount() const override { return static_cast<int>(links_.size()); }
    bool ForEachNext(VisitorRef<IMapNode&> action) const override;
    void ForEachNextLinks(
        VisitorRef<const IVoxelMapNode&, const VoxelLayer&, const VoxelLayer&> action) const override;

    bool TestCross(const IMapNode&) const override { return true; }
    // Costs are squares of distances on the ground, without heights, divided by the weight.
    float GetFatherG(const IMapNode& father) const override { return GetTargetH(father); }
    float GetTargetH(const IMapNode& target) const override {
        const Geometry::Vector3& position = static_cast<const SpaceMapNode&>(target).position_;
        return Geometry::Vector2::DistanceSquared(position_, position) / weight_;
    }
    void Dispose() override {}

private:
    friend class SpaceAstar;
    friend class SpaceSceneGraph;

    VoxelLayer& root_;
    const std::int16_t xcount_;
    const std::int16_t ycount_;
    const Geometry::Vector3 position_;
    int area_;
    float weight_;
    std::span<const Link> links_;
};

using SpaceWayPoint = WayPointOf<SpaceMapNode>;

// The spaces of a terrain, in the order in which VoxelTerrain3D::ForEachLayers meets them. Each layer has its
// space as its MapNode, as long as the graph lives and no other graph takes its place.
class SpaceSceneGraph final : public Astar::IAstarGraph<SpaceMapNode> {
public:
    SpaceSceneGraph(Ref<VoxelTerrain3D> terrain, const std::vector<SpaceMapNode::Seed>& seeds)
        : terrain_(std::move(terrain)), nodes_(seeds.begin(), seeds.end()) {}
    SpaceSceneGraph(const SpaceSceneGraph&) = delete;
    SpaceSceneGraph& operator=(const SpaceSceneGraph&) = delete;
    ~SpaceSceneGraph() override;

    int TotalNodeCount() const override { return static_cast<int>(nodes_.size()); }
    void ForEachNodes(VisitorRef<SpaceMapNode&> action) const override;
    void Dispose() override {}

    // Null for a layer without a space, and for a layer that another graph has taken over.
    SpaceMapNode* GetMapNode(const VoxelLayer& layer) const noexcept;
    // Raises an Exception if the layer lies outside of the space.
    void SetMapNode(VoxelLayer& layer, int node);

    // Finds out which spaces touch.
    void LinkNodes(Concurrent::IRangeValue* progress);
    // Reads the links that LinkNodes would find.
    void LoadLinks(IO::InputStream& input);

private:
    // Whether one of the two cells beside a corner also leads to the layer across that corner.
    bool LeadsRound(const VoxelLayer& from, const VoxelLayer& to) const;
    // `ends` tells where the links of each node end in links_.
    void SetLinks(std::span<const std::size_t> ends);

    const Ref<VoxelTerrain3D> terrain_;
    std::vector<SpaceMapNode> nodes_;
    std::vector<SpaceMapNode::Link> links_;
};

// Finds ways from space to space, of which there are few on open ground. Within a space a way is straight,
// and so is a short way if nothing is in between.
//
// A terrain has one such path finder at a time: the layers that a newer one takes over are no longer found by
// the older one.
class SpaceAstar : public TerrainAstar<SpaceMapNode> {
public:
    static constexpr std::string_view FILE_EXT = ".voxs";
    static constexpr std::string_view FILE_HEAD = "VOXS";

    // `progress` may be null. It counts the steps of each part of the work anew.
    explicit SpaceAstar(Ref<VoxelTerrain3D> terrain, Concurrent::IRangeValue* progress = nullptr);
    // Reads what Save has written. Raises an Exception if that does not fit the terrain.
    SpaceAstar(Ref<VoxelTerrain3D> terrain, IO::InputStream& inputP);
    void Save(IO::OutputStream& outputP) const override;

    void CombineMesh(const Geometry::Triangles& trangles, float weight) override;

protected:
    SpaceMapNode* NodeOf(const VoxelLayer& layer) const override { return graph_->GetMapNode(layer); }
    Ref<SpaceWayPoint> FindWay(const Place& from, const Place& to, const FindPathParams* args) override;

private:
    void Build(Concurrent::IRangeValue* progress);
    void Load(IO::InputStream& input);
    void SaveBody(IO::OutputStream& output) const;

    Ref<SpaceSceneGraph> graph_;
};

}  // namespace Varnis::Voxel::Data::PathFinder
