#pragma once

#include <mutex>
#include <utility>

#include "base/geometry/Vector3.h"
#include "framework/core/base/Ref.h"
#include "framework/core/components/BitSet.h"
#include "framework/spatial/astar/Astar.h"
#include "framework/voxel/paths/WayPointOf.h"
#include "framework/voxel/terrain/IVoxelAstar.h"
#include "framework/voxel/terrain/VoxelStream.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"

namespace Varnis::Voxel::Data::PathFinder {

// The base of both path finders. A node N stands for layers of a terrain. It has room for the record of a
// search (Record), and knows its neighbours (IsNextTo).
template <class N>
class TerrainAstar : public Astar::Astar<N, WayPointOf<N>>, public IVoxelAstar {
public:
    using WayPoint = WayPointOf<N>;
    using FindPathParams = ::Varnis::Astar::FindPathParams;
    using ITerrainBlock = Geometry::Terrain::ITerrainBlock;
    using ITerrainWayPoint = Geometry::Terrain::ITerrainWayPoint;
    using Vector3 = Geometry::Vector3;

    const VoxelTerrain3D& Terrain3D() const { return *terrain_; }
    // Whether the path finder is packed when it is saved. A new one takes this from its terrain.
    bool IsGZip() const { return VoxelStream::IsGZip(flags_); }
    void SetIsGZip(bool isGZip) { VoxelStream::SetGZip(flags_, isGZip); }

    Ref<WayPoint> GenWayPoint(N& node) override { return MakeRef<WayPoint>(node); }
    Ref<IVoxelWayPoint> GenWayPoint(const IVoxelMapNode& node) override {
        const auto* const own = dynamic_cast<const N*>(&node);
        if (own == nullptr) return nullptr;
        return GenWayPoint(const_cast<N&>(*own));
    }

    void ForEachNodes(VisitorRef<const IVoxelMapNode&> action) const override {
        this->SceneGraph()->ForEachNodes([&](const N& node) { return action(node); });
    }
    const N* GetMapNode(const VoxelLayer* src) const override {
        return src != nullptr ? NodeOf(*src) : nullptr;
    }

    Ref<ITerrainWayPoint> FindPathByPos(const Vector3& srcP, const Vector3& dstP,
                                        const FindPathParams* args = nullptr) override {
        return FindPathByLayerPos(terrain_->GetVoxelLayerByPos(srcP), srcP,
                                  terrain_->GetVoxelLayerByPos(dstP), dstP, args);
    }
    Ref<ITerrainWayPoint> FindPathByLayer(ITerrainBlock* src, ITerrainBlock* dst,
                                          const FindPathParams* args = nullptr) override {
        if (src == nullptr || dst == nullptr) return nullptr;
        return FindPathByLayerPos(src, src->UpwardCenterPos(), dst, dst->UpwardCenterPos(), args);
    }
    Ref<ITerrainWayPoint> FindPathByLayerPos(ITerrainBlock* src, const Vector3& srcP, const Vector3& dstP,
                                             const FindPathParams* args = nullptr) override {
        return FindPathByLayerPos(src, srcP, terrain_->GetVoxelLayerByPos(dstP), dstP, args);
    }
    Ref<ITerrainWayPoint> FindPathByLayerPos(ITerrainBlock* src, const Vector3& srcP, ITerrainBlock* dst,
                                             const Vector3& dstP,
                                             const FindPathParams* args = nullptr) override {
        const auto* const from = dynamic_cast<VoxelLayer*>(src);
        const auto* const to = dynamic_cast<VoxelLayer*>(dst);
        if (from == nullptr || to == nullptr) return nullptr;
        N* const first = NodeOf(*from);
        N* const last = NodeOf(*to);
        if (first == nullptr || last == nullptr) return nullptr;
        return FindWay({*from, srcP, *first}, {*to, dstP, *last}, args);
    }

protected:
    // An end of a way.
    struct Place {
        const VoxelLayer& layer;
        const Vector3& position;
        N& node;
    };

    explicit TerrainAstar(Ref<VoxelTerrain3D> terrain) : terrain_(std::move(terrain)) {}

    // Null if the layer has no node.
    virtual N* NodeOf(const VoxelLayer& layer) const = 0;
    virtual Ref<WayPoint> FindWay(const Place& from, const Place& to, const FindPathParams* args) = 0;

    void SetTempNode(::Varnis::Astar::IMapNode& node, ::Varnis::Astar::ITempMapNode& temp) override {
        static_cast<N&>(node).Record = &temp;
    }
    ::Varnis::Astar::ITempMapNode* GetTempNode(const ::Varnis::Astar::IMapNode& node) const override {
        return static_cast<const N&>(node).Record;
    }
    Ref<WayPoint> FindPathInternal(::Varnis::Astar::ITempMapNode& src_node,
                                   ::Varnis::Astar::ITempMapNode& dst_node,
                                   const FindPathParams* args) override {
        auto& src = static_cast<N&>(src_node.MapNode);
        auto& dst = static_cast<N&>(dst_node.MapNode);
        if (src.IsNextTo(dst)) {
            const Ref<WayPoint> head = GenWayPoint(src);
            head->LinkNext(GenWayPoint(dst));
            return head;
        }
        // Searches share the records of the nodes, so they take turns.
        const std::scoped_lock lock(searching_);
        return ::Varnis::Astar::Astar<N, WayPoint>::FindPathInternal(src_node, dst_node, args);
    }

    const Ref<VoxelTerrain3D> terrain_;
    BitSet32 flags_;

private:
    std::mutex searching_;
};

}  // namespace Varnis::Voxel::Data::PathFinder
