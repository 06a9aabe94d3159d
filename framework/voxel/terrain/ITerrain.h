#pragma once

#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"

// Landscapes on which bodies walk, whatever they are made of. Z is the height; angles are in radians, from +X
// towards +Y.
namespace Varnis::Geometry::Terrain {

// A piece of ground with one height. It belongs to its terrain.
class ITerrainBlock {
public:
    // The centre of the surface.
    virtual Vector3 UpwardCenterPos() const = 0;

    // Where the next block above begins. The largest float if there is none.
    virtual float Top() const = 0;
    // The heights of the surface and of the underside.
    virtual float Upward() const = 0;
    virtual float Downward() const = 0;
    virtual float Height() const = 0;
    virtual bool IsPlane() const = 0;

protected:
    // Only the terrain destroys its blocks.
    ~ITerrainBlock() = default;
};

// If a function returns a block, null means that there is none. Only one thread may use a terrain at a time.
class ITerrain {
public:
    virtual ~ITerrain() = default;

    // The length of a cell's sides.
    virtual float GridCellSize() const = 0;
    // The highest step that a body can climb.
    virtual float StepIntercept() const = 0;
    // How far the terrain reaches from the origin.
    virtual float TotalSizeX() const = 0;
    virtual float TotalSizeY() const = 0;
    // Where the terrain lay in the scene that it was made from.
    virtual float ResourceStartX() const = 0;
    virtual float ResourceStartY() const = 0;

    // The block on which a thing at `pos` stands, or above which it floats. If `pos` lies outside of the
    // terrain or below the surface, it is moved inside, or up to the surface.
    virtual ITerrainBlock* GetVoxelLayerByObject(Vector3& pos) const = 0;
    // The block that has this height between its underside and its top. With `ground`, the lowest block there
    // if no other has it.
    virtual ITerrainBlock* GetVoxelLayerByPos(const Vector3& pos, bool ground = false) const = 0;

    bool TryGetVoxelLayerByObject(Vector3& pos, ITerrainBlock*& layer) const {
        return (layer = GetVoxelLayerByObject(pos)) != nullptr;
    }
    bool TryGetVoxelLayerByPos(const Vector3& pos, ITerrainBlock*& layer, bool ground) const {
        return (layer = GetVoxelLayerByPos(pos, ground)) != nullptr;
    }

    // Lifts a position to the surface if it lies at most one step deep in the ground. False if it lies
    // deeper, or where there is no ground.
    virtual bool TryUpdatePos(Vector3& pos, ITerrainBlock*& layer) const = 0;
    // As TryUpdatePos, for a place where something wants to go. `touchLayer` is what is in the way, if
    // anything.
    virtual bool TryMoveTo(Vector3& target, ITerrainBlock*& touchLayer) const = 0;
    // Whether a position lies inside the ground. `layer` is the block there.
    virtual bool TryIntersectMapByPos(const Vector3& pos, ITerrainBlock*& layer) const = 0;
    // Whether a position floats above the ground.
    virtual bool TryTestInAirByPos(const Vector3& pos, ITerrainBlock*& layer) const = 0;

    // Moves a thing along the ground. It never falls from a ledge: where it cannot go on, it slides along the
    // border of its cell. True only for a move across more than one cell.
    virtual bool TryMoveSpellOnFloor(Vector3& pos, ITerrainBlock*& layer, float direction,
                                     float distance) const = 0;
    virtual bool TryMoveSpellOnFloor(Vector3& pos, ITerrainBlock*& layer, const Vector2& target) const = 0;
};

}  // namespace Varnis::Geometry::Terrain
