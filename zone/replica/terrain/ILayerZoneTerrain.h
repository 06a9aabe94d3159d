#pragma once

#include <cstdint>
#include <memory>

#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"
#include "framework/spatial/astar/IWayPoint.h"
#include "framework/voxel/terrain/ITerrainAstar.h"
#include "zone/data/Basics.h"

// The ground of a zone, as its objects see it. X and Y lie on the ground, Z is the height.
namespace Varnis::Game3D::Slave {

namespace Layer {
class LayerUnit;
}

// One step of a way. It keeps those behind it.
class ILayerWayPoint : public Astar::IWayPoint<Geometry::Terrain::ITerrainWayPoint, ILayerWayPoint> {
public:
    using IWayPoint::IWayPoint;

    virtual const Geometry::Vector3& Position() const = 0;
    float X() const { return Position().X; }
    float Y() const { return Position().Y; }
    float Z() const { return Position().Z; }
    // From here to the end.
    virtual float GetTotalDistance() const = 0;
};

// Where a unit is shown. It moves over the ground and falls.
class ILayerUnitPosition {
public:
    ILayerUnitPosition() = default;
    ILayerUnitPosition(const ILayerUnitPosition&) = delete;
    ILayerUnitPosition& operator=(const ILayerUnitPosition&) = delete;
    virtual ~ILayerUnitPosition() = default;

    virtual const Geometry::Vector3& Position() const = 0;
    float X() const { return Position().X; }
    float Y() const { return Position().Y; }
    float Z() const { return Position().Z; }
    // Of the ground below.
    virtual float Upward() const = 0;
    virtual bool IsInAir() const = 0;

    virtual float Gravity() const = 0;
    virtual void SetGravity(float gravity) = 0;
    virtual float SpeedZ() const = 0;
    virtual void SetSpeedZ(float speed) = 0;

    // Puts it somewhere, whatever is in the way.
    virtual void SetPos(const Geometry::Vector3& target) = 0;
    virtual void StartJump(float zspeed, float gravity) = 0;
    // Changes the height at once.
    virtual void Fly(float zOffset) = 0;
    // Rises and falls.
    virtual void Update(std::int32_t intervalMS) = 0;

    // Goes a part of the way to a place, from 0 to 1, and stays at its height. True when it has not moved.
    virtual bool FixLerp(const Geometry::Vector3& remotePos, float amount) = 0;
    // Goes to where the server has the unit: as fast as the unit does if it walks, at once if it stands, has
    // no speed or is far away. True when it was there already, or has been put there.
    virtual bool FixPos(const Geometry::Vector3& remotePos, std::int32_t intervalMS) = 0;
};

// How the ground has let a player go on.
enum class TryMoveToMapBorderResult : std::uint8_t {
    ARRIVE,
    TOUCH,  // along the border of something
    BLOCK,
};

// That of the own player, who is moved here first.
class ILayerPlayerPosition : public ILayerUnitPosition {
public:
    virtual TryMoveToMapBorderResult TryMoveToMapBorder(float addX, float addY) = 0;
    // Whatever is in the way.
    virtual void Move(float addX, float addY) = 0;
};

class ILayerZoneTerrain {
public:
    ILayerZoneTerrain() = default;
    ILayerZoneTerrain(const ILayerZoneTerrain&) = delete;
    ILayerZoneTerrain& operator=(const ILayerZoneTerrain&) = delete;
    virtual ~ILayerZoneTerrain() = default;

    // The highest step that a unit takes without a jump.
    virtual float StepIntercept() const = 0;
    virtual float TotalWidth() const = 0;
    virtual float TotalHeight() const = 0;
    virtual float GridCellSize() const = 0;
    // Where it lay in the scene that it was made from.
    virtual float ResourceStartX() const = 0;
    virtual float ResourceStartY() const = 0;

    // Whether a place lies inside of the ground.
    virtual bool TouchMapByPos(const Geometry::Vector3& pos) const = 0;
    // Whether one can stand there. Lifts the place onto the ground when it lies at most one step below.
    virtual bool TryMoveTo(Geometry::Vector3& pos) const = 0;

    // The layer that holds a place: its underside, its surface, and what is above. 0 and false without one.
    virtual bool TryGetVoxelUpRange(const Geometry::Vector3& pos, float& downward, float& upward,
                                    float& top) const = 0;
    // One of the three.
    bool TryGetVoxelDownRange(const Geometry::Vector3& pos, float& downward) const {
        float upward, top;
        return TryGetVoxelUpRange(pos, downward, upward, top);
    }
    bool TryGetVoxelUpRange(const Geometry::Vector3& pos, float& upward) const {
        float downward, top;
        return TryGetVoxelUpRange(pos, downward, upward, top);
    }
    bool TryGetVoxelTopRange(const Geometry::Vector3& pos, float& top) const {
        float downward, upward;
        return TryGetVoxelUpRange(pos, downward, upward, top);
    }

    // Null when there is no way.
    virtual Ref<ILayerWayPoint> FindPath(const Geometry::Vector3& src, const Geometry::Vector3& dst) = 0;

    // An ILayerPlayerPosition for the own player. The unit has to be whole: its constructor is too early.
    virtual std::unique_ptr<ILayerUnitPosition> CreateUnitPosition(Layer::LayerUnit& unit) = 0;
};

}  // namespace Varnis::Game3D::Slave
