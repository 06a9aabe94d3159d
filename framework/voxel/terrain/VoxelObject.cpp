/*
 * Moves a body over a voxel terrain by keeping its position and the layer it is on in step with
 * each other. The other step functions work out a target and end in TryMoveToNext3D, which decides
 * whether the body gets there and on which layer. MoveLinearTo2D instead hands a whole straight
 * walk to the terrain. Height over time is separate: ProcessGravity has to be called at intervals
 * to make a body rise or fall. Without a layer there is no ground, so steps are not checked and
 * gravity does nothing.
 */
#include "framework/voxel/terrain/VoxelObject.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "base/geometry/CMath.h"
#include "base/geometry/VectorHelper.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"
#include "framework/voxel/terrain/VoxelWorld.h"

namespace Varnis::Voxel::Data {

using Geometry::Vector2;
using Geometry::Vector3;
using Geometry::Terrain::ITerrainWayPoint;

Geometry::Terrain::ITerrainWorld* VoxelObject::World() const {
    return world_.Get();
}

Geometry::Terrain::ITerrain* VoxelObject::Terrain() const {
    return world_ ? world_->Terrain() : nullptr;
}

// Dereferences the world unchecked, so there must be one.
const VoxelTerrain3D& VoxelObject::Ground() const {
    return *world_->Terrain();
}

std::optional<float> VoxelObject::LandAirDistance() const {
    if (currentLayer_ == nullptr) return std::nullopt;
    return position_.Z - currentLayer_->Upward();
}

bool VoxelObject::IsInTheAir() const {
    return currentLayer_ != nullptr && position_.Z > currentLayer_->Upward();
}

Ref<Geometry::Terrain::ITerrainAgent> VoxelObject::Clone() const {
    auto clone = MakeRef<VoxelObject>(position_);
    clone->world_ = world_;
    // Set directly and not through SetLayer, so that no listener is called.
    clone->currentLayer_ = currentLayer_;
    clone->zspeed_ = zspeed_;
    clone->height_ = height_;
    clone->gravity_ = gravity_;
    return clone;
}

void VoxelObject::SetLayer(VoxelLayer* layer) {
    // The new layer is stored before listeners are called, so they already find it in place and
    // may move the body again.
    VoxelLayer* const old = std::exchange(currentLayer_, layer);
    if (old != layer) OnLayerChanged(*this, old, layer);
}

// ---- Without a walk

void VoxelObject::EnterWorld(const Ref<Geometry::Terrain::ITerrainWorld>& world) {
    // Held here, since listeners still hear of a layer of the old world.
    const Ref<VoxelWorld> old = std::exchange(world_, world.As<VoxelWorld>());
    SetLayer(world_ ? Ground().GetVoxelLayerByObject(position_) : nullptr);
}

void VoxelObject::LeaveWorld() {
    EnterWorld(nullptr);
}

void VoxelObject::Transport(ITerrainBlock& layer) {
    Transport(layer.UpwardCenterPos(), &layer);
}

void VoxelObject::Transport(const Vector3& pos) {
    const Vector3 old = std::exchange(position_, pos);
    if (!world_) return;
    int oldX, oldY, x, y;
    Ground().WorldPosToVoxel(old.X, old.Y, oldX, oldY);
    Ground().WorldPosToVoxel(pos.X, pos.Y, x, y);
    // Within one cell the layer is kept, whatever the new height. A body without a layer is looked
    // up even if it stays in its cell.
    if (currentLayer_ != nullptr && x == oldX && y == oldY) return;
    SetLayer(Ground().GetVoxelLayerByObject(position_));
}

void VoxelObject::Transport(const Vector3& pos, ITerrainBlock* layer) {
    position_ = pos;
    // Null, or a block that is not a VoxelLayer, leaves the body without a layer. The position is
    // taken as given and not compared with the layer.
    SetLayer(dynamic_cast<VoxelLayer*>(layer));
}

void VoxelObject::FlyTo(float z) {
    if (currentLayer_ != nullptr)
        z = CMath::Min(CMath::Max(z, currentLayer_->Upward()), currentLayer_->Top());
    position_.Z = z;
}

// Moves with the present speed first and then lowers it. At a speed of 5, a gravity of 10 and 100
// ms, the body rises by 0.5 and its speed becomes 4; the next call raises it by 0.4.
void VoxelObject::ProcessGravity(std::int32_t intervalMS) {
    if (currentLayer_ == nullptr) {
        zspeed_ = 0;
        return;
    }
    const float ground = currentLayer_->Upward();
    // A body at rest ends here without an event. One on the ground with an upward speed passes,
    // which is how a jump begins.
    if (zspeed_ <= 0 && position_.Z <= ground) {
        position_.Z = ground;
        zspeed_ = 0;
        return;
    }
    const float seconds = static_cast<float>(intervalMS) / 1000;
    position_.Z += zspeed_ * seconds;
    const float highest = currentLayer_->Top() - height_;
    if (position_.Z <= ground) {
        position_.Z = ground;
        // The speed is reset before the event, so a listener can set a new one that lasts. It
        // receives the speed of the impact, which is negative for a fall.
        if (const float speed = std::exchange(zspeed_, 0.0F); speed != 0) OnFallenDown(*this, speed);
    } else if (position_.Z > highest) {
        // If the gap is lower than the body, the highest place would be below the surface, so the
        // surface wins.
        position_.Z = std::max(highest, ground);
        if (const float speed = std::exchange(zspeed_, 0.0F); speed != 0) OnBumpHead(*this, speed);
    } else {
        zspeed_ -= gravity_ * seconds;
    }
}

// ---- Moves

VoxelObject::AgentMoveResult VoxelObject::TryMoveToNext3D(const Vector2& target, bool land) {
    if (currentLayer_ == nullptr) {
        position_ = target;
        return AgentMoveResult::MoveSmooth;
    }
    const VoxelTerrain3D& terrain = Ground();
    VoxelLayer& current = *currentLayer_;
    int x, y;
    terrain.WorldPosToVoxel(target.X, target.Y, x, y);
    // Computed in 64 bits, since the difference of two far apart cell numbers could overflow an
    // int.
    const std::int64_t ox = std::int64_t{x} - current.X();
    const std::int64_t oy = std::int64_t{y} - current.Y();
    if (ox == 0 && oy == 0) {
        position_ = {target, position_.Z};
        return AgentMoveResult::MoveSmooth;
    }

    // A body that rises does not climb.
    const float step = zspeed_ > 0 ? 0 : terrain.StepIntercept();
    // Taken before an attempt can change the height. It makes a walking body follow the ground
    // down: from a surface at 2 to a linked one at 1.6 it ends at 1.6 and does not hang at 2.
    const bool isGrounded = position_.Z <= current.Upward() && land;
    const VoxelCell* const cell = terrain.GetVoxelCell(x, y);
    const auto tryCross = [&] {
        return cell != nullptr ? cell->TryTouchMoveTo(position_, height_, step) : nullptr;
    };
    // Links reach only the eight cells around, so a longer move looks at the target cell alone and
    // not at what lies between.
    if (std::abs(ox) > 1 || std::abs(oy) > 1) {
        VoxelLayer* const layer = tryCross();
        if (layer == nullptr) return AgentMoveResult::Blocked;
        position_ = {target, position_.Z};
        SetLayer(layer);
        return AgentMoveResult::MoveCross;
    }

    const auto tryStep = [&](std::int64_t toX, std::int64_t toY) -> VoxelLayer* {
        VoxelLayer* const next = current.GetNextNode(static_cast<int>(toX), static_cast<int>(toY));
        if (next == nullptr || !next->TryTouchMoveTo(position_, height_, step)) return nullptr;
        if (isGrounded) position_.Z = next->Upward();
        return next;
    };
    if (VoxelLayer* const next = tryStep(ox, oy)) {
        position_ = {target, position_.Z};
        SetLayer(next);
        return AgentMoveResult::MoveSmooth;
    }
    // A blocked diagonal becomes a move along one axis, X before Y. Only that coordinate is taken
    // over, because the other would put the body into a cell other than that of its new layer.
    if (ox != 0 && oy != 0) {
        if (VoxelLayer* const next = tryStep(ox, 0)) {
            position_.X = target.X;
            SetLayer(next);
            return AgentMoveResult::MoveTouchY;
        }
        if (VoxelLayer* const next = tryStep(0, oy)) {
            position_.Y = target.Y;
            SetLayer(next);
            return AgentMoveResult::MoveTouchX;
        }
    }

    // Along an axis that does not leave the cell the body can still move, so it slides along an
    // obstacle even when the result is Blocked.
    if (oy == 0) position_.Y = target.Y;
    if (ox == 0) position_.X = target.X;
    // There may be a ledge to fall from, or something to land on.
    VoxelLayer* const layer = tryCross();
    // The colour holds back only a body that walks, and only here; linked steps have been taken
    // before this test.
    if (layer == nullptr || (moveKeepInColor_ && isGrounded && layer->Color() != current.Color()))
        return AgentMoveResult::Blocked;
    position_ = {target, position_.Z};
    SetLayer(layer);
    return AgentMoveResult::MoveCross;
}

VoxelObject::AgentMoveResult VoxelObject::TryMoveOffset(const Vector2& offset, bool land) {
    return TryMoveToNext3D(Vector2(position_) + offset, land);
}

VoxelObject::AgentMoveResult VoxelObject::TryMoveLerp(float direction, float step, bool land) {
    Vector2 target = position_;
    Geometry::VectorHelper::MovePolar(target, direction, step);
    return TryMoveToNext3D(target, land);
}

VoxelObject::AgentMoveResult VoxelObject::TryMoveTo(const Vector2& target, float step, bool land) {
    const Vector2 way = target - Vector2(position_);
    if (step < way.Length()) return TryMoveLerp(CMath::GetDegree(way.X, way.Y), step, land);
    const AgentMoveResult result = TryMoveToNext3D(target, land);
    // Only a smooth move becomes an arrival. One that reached the target by MoveCross keeps that
    // result.
    return result == AgentMoveResult::MoveSmooth ? AgentMoveResult::MoveArrived : result;
}

// Uses up what is left of a step on the next point: with a step of 5 and a point 2 away, 3 remain
// for the one after. At most one point is passed in a call.
VoxelObject::AgentMoveResult VoxelObject::TryMoveToPath(Ref<ITerrainWayPoint>& path, float step, bool land) {
    if (!path) return AgentMoveResult::Blocked;
    const Vector2 old = position_;
    const float distance = Vector2::Distance(old, path->Position());
    AgentMoveResult result = TryMoveTo(path->Position(), std::min(step, distance), land);
    if (result == AgentMoveResult::MoveArrived) {
        const float moved = Vector2::Distance(old, position_);
        // The path still names the reached point. The next call finds it at distance 0, arrives
        // without moving and goes on from there.
        if (step <= moved) return result;
        path = path->Next();
        if (!path) return result;
        result = TryMoveTo(path->Position(), step - moved, land);
    }
    // Clearing the path tells the caller that it cannot be followed further. It is also null after
    // arriving at the last point.
    if (result == AgentMoveResult::Blocked) path = nullptr;
    return result;
}

VoxelObject::AgentMoveResult VoxelObject::MoveLinearTo2D(const Vector2& dst, ITerrainBlock*& touched) {
    // Held here, since listeners may leave the world.
    const Ref<VoxelWorld> world = world_;
    VoxelLayer* const start = currentLayer_;
    const auto enter = [&](VoxelLayer& layer) {
        currentLayer_ = &layer;
        // The old layer in the report is the one on which the walk began, not one crossed on the
        // way.
        if (&layer != start) OnLayerChanged(*this, start, &layer);
    };
    VoxelLayer* layer;
    const bool arrives = world->Terrain()->WalkStraight(position_, dst, height_, enter, layer);
    touched = layer;
    return arrives ? AgentMoveResult::MoveCross : AgentMoveResult::Blocked;
}

}  // namespace Varnis::Voxel::Data
