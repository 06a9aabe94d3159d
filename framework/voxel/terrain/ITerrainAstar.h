#pragma once

#include <iterator>

#include "base/geometry/Rectangle.h"
#include "base/geometry/Vector3.h"
#include "framework/core/base/Ref.h"
#include "framework/spatial/astar/FindPathParams.h"
#include "framework/spatial/astar/IWayPoint.h"
#include "framework/voxel/terrain/ITerrain.h"

namespace Varnis::Geometry::Terrain {

// One step of a way. Its position can still be read when the terrain is gone.
class ITerrainWayPoint : public virtual Astar::IWayPoint<> {
public:
    virtual const Vector3& Position() const = 0;
    virtual void SetPosition(const Vector3& position) = 0;
    // The cells that belong to this step.
    virtual Rectangle Range() const = 0;

    // Null at the end of the way.
    Ref<ITerrainWayPoint> Next() const { return NextPoint(); }
    // A step of another kind of way ends this way here, as null does.
    void LinkNext(const Ref<ITerrainWayPoint>& next) { LinkNextPoint(next); }
    // These visit this step and all after it, for range-for.
    virtual Astar::WayPointIterator<ITerrainWayPoint> begin() {
        return ++Astar::WayPointIterator<ITerrainWayPoint>(*this);
    }
    std::default_sentinel_t end() const noexcept { return {}; }

    // The length of the way from here to its end.
    virtual float TotalDistance() const = 0;
    virtual bool PosEquals(const ITerrainWayPoint& other) const { return Position() == other.Position(); }

private:
    virtual Ref<ITerrainWayPoint> NextPoint() const = 0;
    virtual void LinkNextPoint(const Ref<ITerrainWayPoint>& next) = 0;
};

// Finds ways. Each search returns the first step. Null if there is no way, or no ground at one of its ends. A
// search that runs out of steps returns the way to where it was. Without `args` there is no limit; a new
// FindPathParams sets it to about 10,000 steps.
class ITerrainAstar {
public:
    virtual ~ITerrainAstar() = default;

    virtual Ref<ITerrainWayPoint> FindPathByPos(const Vector3& srcP, const Vector3& dstP,
                                                const Astar::FindPathParams* args = nullptr) = 0;
    virtual Ref<ITerrainWayPoint> FindPathByLayer(ITerrainBlock* src, ITerrainBlock* dst,
                                                  const Astar::FindPathParams* args = nullptr) = 0;
    virtual Ref<ITerrainWayPoint> FindPathByLayerPos(ITerrainBlock* src, const Vector3& srcP,
                                                     const Vector3& dstP,
                                                     const Astar::FindPathParams* args = nullptr) = 0;
    virtual Ref<ITerrainWayPoint> FindPathByLayerPos(ITerrainBlock* src, const Vector3& srcP,
                                                     ITerrainBlock* dst, const Vector3& dstP,
                                                     const Astar::FindPathParams* args = nullptr) = 0;
};

}  // namespace Varnis::Geometry::Terrain
