#pragma once

#include <cstdint>
#include <optional>

#include "base/events/Event.h"
#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"
#include "framework/core/base/Ref.h"
#include "framework/core/util/Random.h"
#include "framework/voxel/terrain/ITerrain.h"
#include "framework/voxel/terrain/ITerrainAstar.h"

namespace Varnis::Geometry::Terrain {

class ITerrainWorld;

// The result of a move.
enum class AgentMoveResult : std::uint8_t {
    MoveSmooth,   // within the body's block, or to the next one
    MoveTouchX,   // only along Y, since something is in the way on X
    MoveTouchY,   // only along X
    MoveCross,    // to a block that is not next to the old one: a fall, a jump, or a long way at once
    MoveArrived,  // at the target
    Blocked,      // the body stays where it is, or slides within its cell
};

// A body that stands, walks, jumps and falls. Move it only in a world: outside there is no ground that could
// stop it, and some moves raise NullReferenceException. If a body was made on a block, the block's terrain
// must live until the body has entered a world.
class ITerrainAgent {
public:
    ITerrainAgent() = default;
    ITerrainAgent(const ITerrainAgent&) = delete;
    ITerrainAgent& operator=(const ITerrainAgent&) = delete;
    virtual ~ITerrainAgent() = default;

    // Raised with the old and the new block. Either may be null.
    Event<ITerrainAgent&, ITerrainBlock*, ITerrainBlock*> OnLayerChanged;
    // Both are raised with the vertical speed at that moment, which is below zero for a landing.
    Event<ITerrainAgent&, float> OnBumpHead;
    Event<ITerrainAgent&, float> OnFallenDown;

    // Null outside of a world. A body keeps its world alive.
    virtual ITerrainWorld* World() const = 0;
    virtual ITerrain* Terrain() const = 0;
    virtual ITerrainBlock* CurrentLayer() const = 0;
    // Where the feet of the body are.
    virtual const Vector3& Position() const = 0;
    float X() const { return Position().X; }
    float Y() const { return Position().Y; }
    float Z() const { return Position().Z; }

    // How high the body is above its block. Empty if it has none.
    virtual std::optional<float> LandAirDistance() const = 0;
    virtual bool IsInTheAir() const = 0;

    virtual float Height() const = 0;
    virtual void SetHeight(float height) = 0;
    // Upwards, in units of the terrain per second.
    virtual float SpeedZ() const = 0;
    virtual void SetSpeedZ(float speed) = 0;
    virtual float Gravity() const = 0;
    virtual void SetGravity(float gravity) = 0;
    // Whether a walking body stops at a ledge if the ground beyond it has another colour.
    virtual bool MoveKeepInColor() const = 0;
    virtual void SetMoveKeepInColor(bool keeps) = 0;

    // Lets the body rise and fall.
    virtual void Update(std::int32_t intervalMS) = 0;

    // Makes a body at the same place of the same world, without listeners. Its MoveKeepInColor is true.
    virtual Ref<ITerrainAgent> Clone() const = 0;

    // A world with another kind of terrain counts as none.
    virtual void EnterWorld(const Ref<ITerrainWorld>& world) = 0;
    virtual void LeaveWorld() = 0;

    // These put the body somewhere without a walk. A block of another kind of terrain counts as none.
    virtual void Transport(ITerrainBlock& layer) = 0;
    virtual void Transport(const Vector3& pos) = 0;
    virtual void Transport(const Vector3& pos, ITerrainBlock* layer) = 0;
    virtual void MoveNoTouch(const Vector2& offset) = 0;

    virtual void Jump(float speed) = 0;
    // These change the height at once, between the ground and what is above it.
    virtual void Fly(float zoffset) = 0;
    virtual void FlyTo(float z) = 0;

    // ---- Moves. With `land`, a body on the ground follows the surface. Without, it stays at its height and
    // falls later.

    // Follows a way for the length `step`, which may lead beyond one of its points. `path` becomes the point
    // to go to next: null at the end of the way, or if something is in the way.
    virtual AgentMoveResult TryMoveToPath(Ref<ITerrainWayPoint>& path, float step, bool land) = 0;
    virtual AgentMoveResult TryMoveTo(const Vector2& target, float step, bool land) = 0;
    virtual AgentMoveResult TryMoveLerp(float direction, float step, bool land) = 0;
    virtual AgentMoveResult TryMoveOffset(const Vector2& offset, bool land) = 0;
    // Walks straight to a place at once, as far as possible. `touched` is what was in the way. For each block
    // that the body enters, OnLayerChanged is raised as a change from the first one.
    virtual AgentMoveResult MoveLinearTo2D(const Vector2& dst, ITerrainBlock*& touched) = 0;
};

// A terrain and the ways through it.
class ITerrainWorld {
public:
    virtual ~ITerrainWorld() = default;

    virtual ITerrain* Terrain() const = 0;
    // Null if there is none.
    virtual ITerrainAstar* PathFinder() const = 0;

    // New bodies are in no world yet.
    virtual Ref<ITerrainAgent> CreateAgent() = 0;
    virtual Ref<ITerrainAgent> CreateAgent(const Vector3& pos) = 0;
    virtual Ref<ITerrainAgent> CreateAgent(ITerrainBlock& pos) = 0;

    // These walk straight towards a random place near `src`, and return the block where the walk ends. The
    // place lies in a circle, or in a rectangle around `src`. If `src` is an agent, it is moved itself.
    virtual ITerrainBlock* FindNearRandomMoveableNode(Random& random, ITerrainAgent& src, float radius) = 0;
    virtual ITerrainBlock* FindNearRandomMoveableNodeRect(Random& random, ITerrainAgent& src, float width,
                                                          float height) = 0;
    virtual ITerrainBlock* FindNearRandomMoveableNode(Random& random, ITerrainBlock& src, float radius) = 0;
    virtual ITerrainBlock* FindNearRandomMoveableNodeRect(Random& random, ITerrainBlock& src, float width,
                                                          float height) = 0;
    virtual ITerrainBlock* FindNearRandomMoveableNode(Random& random, const Vector3& src, float radius) = 0;
    virtual ITerrainBlock* FindNearRandomMoveableNodeRect(Random& random, const Vector3& src, float width,
                                                          float height) = 0;
};

}  // namespace Varnis::Geometry::Terrain
