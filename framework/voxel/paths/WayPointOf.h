#pragma once

#include "base/geometry/Rectangle.h"
#include "base/geometry/Vector3.h"
#include "framework/core/base/Ref.h"
#include "framework/spatial/astar/IWayPoint.h"
#include "framework/voxel/terrain/IVoxelAstar.h"

namespace Varnis::Voxel::Data::PathFinder {

// A step of a way at a node N. It stands where the node does, until it is moved.
template <class N>
class WayPointOf final : public Astar::IWayPoint<N, WayPointOf<N>>, public IVoxelWayPoint {
public:
    explicit WayPointOf(N& node)
        : Astar::IWayPoint<N, WayPointOf<N>>(node), position_(node.Position()), range_(node.Range()) {}

    const Geometry::Vector3& Position() const override { return position_; }
    void SetPosition(const Geometry::Vector3& position) override { position_ = position; }
    Geometry::Rectangle Range() const override { return range_; }
    const IVoxelMapNode& MapNode() const override { return *this->Node; }

    // These return steps of this class.
    using Astar::IWayPoint<N, WayPointOf>::Next;
    using Astar::IWayPoint<N, WayPointOf>::LinkNext;
    using Astar::IWayPoint<N, WayPointOf>::begin;
    using Astar::IWayPoint<N, WayPointOf>::end;
    float TotalDistance() const override {
        float distance = 0;
        for (const WayPointOf* point = this; point->Next(); point = point->Next().Get())
            distance += Geometry::Vector3::Distance(point->position_, point->Next()->position_);
        return distance;
    }

    using ITerrainWayPoint::PosEquals;
    bool PosEquals(const WayPointOf& other) const override { return position_ == other.position_; }

private:
    Ref<ITerrainWayPoint> NextPoint() const override { return Next(); }
    void LinkNextPoint(const Ref<ITerrainWayPoint>& next) override { LinkNext(next.As<WayPointOf>()); }

    Geometry::Vector3 position_;
    // A copy, since the node may be destroyed first.
    Geometry::Rectangle range_;
};

}  // namespace Varnis::Voxel::Data::PathFinder
