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

// One point of a way. It keeps the points after it.
class ILayerWayPoint : public Astar::IWayPoint<Geometry::Terrain::ITerrainWayPoint, ILayerWayPoint> {
public:
    using IWayPoint::IWayPoint;

    virtual const Geometry::Vector3& Position() const = 0;
    float X() const { return Position().X; }
    float Y() const { return Position().Y; }
    float Z() const { return Position().Z; }
    // The distance from here to the end of the way.
    virtual float GetTotalDistance() const = 0;
};

// The place where a unit is shown. It can move over the ground, jump and fall.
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
    // The height of the ground below the unit.
    virtual float Upward() const = 0;
    virtual bool IsInAir() const = 0;

    virtual float Gravity() const = 0;
    virtual void SetGravity(float gravity) = 0;
    virtual float SpeedZ() const = 0;
    virtual void SetSpeedZ(float speed) = 0;

    // Moves the unit to a place at once, whatever is in the way.
    virtual void SetPos(const Geometry::Vector3& target) = 0;
    virtual void StartJump(float zspeed, float gravity) = 0;
    // Changes the height at once, by `zOffset`.
    virtual void Fly(float zOffset) = 0;
    // Lets the unit rise and fall.
    virtual void Update(std::int32_t intervalMS) = 0;

    // Moves the unit by a share (0..1) of the way to a place, without changing its height. True if it has not
    // moved.
    virtual bool FixLerp(const Geometry::Vector3& remotePos, float amount) = 0;
    // Moves the unit towards its place on the server: at its own speed if it walks, and at once if it stands,
    // has no speed or is far away. True if it was already there, or if it has no speed or was far away.
    virtual bool FixPos(const Geometry::Vector3& remotePos, std::int32_t intervalMS) = 0;
};

// How the ground has let a player move.
enum class TryMoveToMapBorderResult : std::uint8_t {
    ARRIVE,
    TOUCH,  // slid along an obstacle
    BLOCK,
};

// The place of the own player, who is moved here first.
class ILayerPlayerPosition : public ILayerUnitPosition {
public:
    virtual TryMoveToMapBorderResult TryMoveToMapBorder(float addX, float addY) = 0;
    // Ignores obstacles.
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
    // The place of this terrain in the scene from which it was made.
    virtual float ResourceStartX() const = 0;
    virtual float ResourceStartY() const = 0;

    // Whether a place lies inside the ground.
    virtual bool TouchMapByPos(const Geometry::Vector3& pos) const = 0;
    // Whether a unit can stand at a place. If the ground is at most one step higher, puts the place on the
    // ground.
    virtual bool TryMoveTo(Geometry::Vector3& pos) const = 0;

    // The layer of the ground at a place: its underside, its surface, and the height of what is above it. All
    // 0 and false if there is no layer.
    virtual bool TryGetVoxelUpRange(const Geometry::Vector3& pos, float& downward, float& upward,
                                    float& top) const = 0;
    // Each returns one of these three heights.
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

    // Null if there is no way.
    virtual Ref<ILayerWayPoint> FindPath(const Geometry::Vector3& src, const Geometry::Vector3& dst) = 0;

    // Returns an ILayerPlayerPosition for the own player. Must not be called in the constructor of the unit.
    virtual std::unique_ptr<ILayerUnitPosition> CreateUnitPosition(Layer::LayerUnit& unit) = 0;
};

}  // namespace Varnis::Game3D::Slave
