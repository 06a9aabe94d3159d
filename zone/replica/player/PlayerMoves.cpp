// The steps of the own player: over the ground, along walls and around units.

#include <cmath>

#include "base/geometry/CMath.h"
#include "base/geometry/VectorHelper.h"
#include "zone/data/moves/MoveHelper.h"
#include "zone/replica/LayerFlag.h"
#include "zone/replica/LayerZone.h"
#include "zone/replica/player/LayerPlayer.h"
#include "zone/replica/units/ZeroGravityFlyComponent.h"

namespace Varnis::Game3D::Slave::Layer {

using Geometry::VectorHelper::GetDegree;
using Helper::ILayerZoneEntity;
using Helper::MoveBlockResult;
using Orbel::Data::Helper::MoveHelper::GetDistance;
using enum Orbel::Data::Helper::MoveResult;

namespace {

Vector2 OffsetOf(float angle, float distance) {
    Vector2 offset;
    Geometry::VectorHelper::MovePolar(offset, angle, distance);
    return offset;
}

}  // namespace

// ---- One step

bool LayerPlayer::TryMoveToObjectBorder(const ILayerZoneEntity& touched, const Vector3& from,
                                        const Vector2& offset) {
    // Works out a place beside the touched object and moves the player there only if the ground
    // allows it. On false the player has not been moved, and SlidePast relies on that.
    Vector3 target = from;
    if (const IZoneShape* const shape = touched.ZoneShape()) {
        Vector2 border = from;
        if (!shape->MoveToBorder(border, offset.X, offset.Y, Parent().MinStep())) return false;
        target = {border, from.Z};
    } else if (const auto* const unit = dynamic_cast<const LayerUnit*>(&touched)) {
        // Turns the player around the unit: the new place lies on the line from its centre to
        // where the step would have ended, just outside both bodies. With radii of 0.5 and 0.4 and
        // a MinStep of 0.1 it is 1.0 from the centre, so the next contact test finds a gap.
        const Vector2 centre = unit->Position();
        // There is no way past a unit that is straight ahead.
        const float aside = CMath::GetMinRadians(GetDegree(from, centre), GetDegree(offset));
        if (aside <= Parent().ElasticAngle()) return false;
        target = {centre, from.Z};
        Geometry::VectorHelper::MovePolar(target, GetDegree(centre, Vector2(from) + offset),
                                          BodyBlockSize() + unit->BodyBlockSize() + Parent().MinStep());
    } else {
        return false;
    }
    // TryMoveTo may also change the height of the target, so it has to run before the player is
    // put there.
    if (TouchMap() && !Parent().Terrain3D()->TryMoveTo(target)) return false;
    PreSetPos(target);
    return true;
}

// Expects the player to be at the end of the step already, since `find` tests his current place.
// On contact he goes back to `from` and tries the border of the object instead. Returns false with
// the player at `from` if that fails or leads into another object.
template <class Find>
bool LayerPlayer::SlidePast(const Vector3& from, const Vector2& offset, MoveBlockResult& result, Find find) {
    ILayerZoneEntity* const first = find();
    if (first == nullptr) return true;
    result.touched = first;
    PreSetPos(from);
    if (TryMoveToObjectBorder(*first, from, offset)) {
        ILayerZoneEntity* const other = find();
        // Touching the same object again is accepted, because the player now stands at its border.
        // A different one means that he is wedged between two, so the step is undone.
        if (other == nullptr || other == first) return true;
        result.touched = other;
        PreSetPos(from);
    }
    result.Add(MOVE_RESULT_BLOCK_OBJ);
    return false;
}

// Does the part of a step that depends on the map and on static blocks. A player who does not
// touch the map skips both and always gets the full offset. False means that the step has ended
// here and that units need not be tested.
bool LayerPlayer::StepOverGround(const Vector2& offset, MoveBlockResult& result) {
    if (!TouchMap()) {
        PlayerPos().Move(offset.X, offset.Y);
        return true;
    }
    // Kept from before the move, because SlidePast has to return to it after the terrain has
    // already moved the player.
    const Vector3 from = Position();
    switch (PlayerPos().TryMoveToMapBorder(offset.X, offset.Y)) {
        case TryMoveToMapBorderResult::ARRIVE:
            break;
        // Sliding along the map is no end of the step: the place reached is still tested against
        // static blocks.
        case TryMoveToMapBorderResult::TOUCH:
            result.Add(MOVE_RESULT_TOUCH_MAP_ALL);
            break;
        case TryMoveToMapBorderResult::BLOCK:
            result.Add(MOVE_RESULT_TOUCH_MAP_ALL | MOVE_RESULT_BLOCK_MAP);
            return false;
    }
    return SlidePast(from, offset, result, [this] { return Parent().TouchStaticBlock(*this); });
}

// Must follow StepOverGround, as it tests the place which that has reached. `from` is the place
// before the whole step, so a blocked step also takes back the way over the ground.
bool LayerPlayer::StepAroundUnits(const Vector3& from, const Vector2& offset, MoveBlockResult& result) {
    if (!TouchObj()) return true;
    return SlidePast(from, offset, result,
                     [this]() -> ILayerZoneEntity* { return Parent().TouchUnit(*this); });
}

MoveBlockResult LayerPlayer::PreBlockMove(const Vector2& offset) {
    MoveBlockResult result;
    const Vector3 from = Position();
    if (!StepOverGround(offset, result)) return result;
    // Sliding along a static block can lead back to the starting point. That counts as blocked, or
    // a caller would take a player who stands still for one who moves.
    if (result.touched != nullptr && Position() == from) {
        result.Add(MOVE_RESULT_BLOCK_OBJ);
        return result;
    }
    StepAroundUnits(from, offset, result);
    return result;
}

// ---- Towards something

MoveBlockResult LayerPlayer::PreMoveTo(const Vector2& target, float speedSEC, std::int32_t intervalMS) {
    // The step is compared with each axis and not with the length of the way. For a way of (3, 4)
    // a step of 4.5 is enough, and the player covers the whole way of 5 at once. Passing the way
    // itself as the offset lets him end exactly on the target if nothing stops him.
    const Vector3 from = Position();
    const Vector2 way = target - Vector2(from);
    if (way == Vector2()) return {MOVE_RESULT_ARRIVED};
    const float step = GetDistance(intervalMS, speedSEC);
    if (step > std::abs(way.X) && step > std::abs(way.Y)) {
        MoveBlockResult result = PreBlockMove(way);
        // An obstacle may have ended the move before the target, so arrival is reported only
        // without such a result.
        if (!result.HasFlag(RESULTS_MOVE_END)) result.Add(MOVE_RESULT_ARRIVED);
        return result;
    }
    MoveBlockResult result = PreBlockMove(OffsetOf(GetDegree(way), step));
    // Measures what is left of the step after sliding. A player who hardly gets on along either
    // axis is reported, so that a caller can give up instead of pushing on.
    const Vector2 moved = Vector2(Position()) - Vector2(from);
    if (std::abs(moved.X) < Parent().MinStep() && std::abs(moved.Y) < Parent().MinStep())
        result.Add(MOVE_RESULT_MIN_STEP);
    return result;
}

MoveBlockResult LayerPlayer::PreMoveTo(float angle, float speedSEC, std::int32_t intervalMS) {
    return PreBlockMove(OffsetOf(angle, GetDistance(intervalMS, speedSEC)));
}

// Leaves out StepAroundUnits, so the player passes through units, while the map and static blocks
// still stop him.
MoveBlockResult LayerPlayer::PreJumpTo(float angle, float speedSEC, std::int32_t intervalMS) {
    MoveBlockResult result;
    StepOverGround(OffsetOf(angle, GetDistance(intervalMS, speedSEC)), result);
    return result;
}

// Unlike PreMoveTo, this stops short: once the next step would cover both axes of the way, it
// reports MOVE_RESULT_MIN_STEP and does not move the player.
Orbel::Data::Helper::MoveResult LayerPlayer::PreMoveImpactTo(const Vector2& target, float speedSEC,
                                                             std::int32_t intervalMS) {
    const Vector2 way = target - Vector2(Position());
    const float step = GetDistance(intervalMS, speedSEC);
    // The player never gets exactly to the target.
    if (std::abs(step) < Parent().MinStep() || (step > std::abs(way.X) && step > std::abs(way.Y)))
        return MOVE_RESULT_MIN_STEP;
    return MoveImpactInternal(GetDegree(way), step);
}

Orbel::Data::Helper::MoveResult LayerPlayer::MoveImpactInternal(float angle, float distance) {
    MoveBlockResult ground;
    const Vector3 from = Position();
    const Vector2 offset = OffsetOf(angle, distance);
    if (!StepOverGround(offset, ground)) return ground.result;
    // A result of its own keeps a static block touched on the ground from being reported as a
    // unit. MOVE_RESULT_TOUCH_OBJ is added even if the player has slid past the unit.
    MoveBlockResult units;
    StepAroundUnits(from, offset, units);
    if (units.touched != nullptr) units.Add(MOVE_RESULT_TOUCH_OBJ);
    return ground.result | units.result;
}

// ---- By the stick

void LayerPlayer::PreAxisMove(const UnitAxisAction& axis, std::int32_t intervalMS) {
    PreMoveTo(axis.angle, MoveSpeedSEC(), intervalMS);
}

// False means that nothing was moved and the axis is still to be handled, either because it has no
// third dimension or because the player is not flying without gravity.
bool LayerPlayer::PreAxisZeroGravity(const UnitAxisAction& axis, std::int32_t intervalMS) {
    const auto* const axis3D = dynamic_cast<const UnitAxis3DAction*>(&axis);
    if (axis3D == nullptr || !IsZeroGravityFly()) return false;
    const float speed = MoveSpeedSEC();
    const float speedZ = axis3D->ZControlSpeed;
    // Limits the size of the speed but keeps its sign: with a MoveSpeedSEC of 5, a control speed
    // of -8 becomes -5.
    ZeroGravityFly()->ZMove(std::copysign(std::min(std::abs(speedZ), speed), speedZ), intervalMS);
    if (axis.distance == 0) return true;
    // A control speed of 0 stands for the full speed here, not for standing still; that case is
    // the distance of 0 above.
    const float speedXY = axis3D->XYControlSpeed == 0 ? speed : std::min(axis3D->XYControlSpeed, speed);
    PreMoveTo(axis.angle, speedXY, intervalMS);
    return true;
}

// ---- Out of other units

bool LayerPlayer::PreElasticOtherObjects() {
    if (!TouchObj()) return false;
    bool touches = false;
    Parent().ForEachNearObjects<LayerUnit>(X(), Y(), [&](const LayerUnit& unit) {
        if (!unit.TouchObj() || !LayerZone::TouchObject2(*this, unit)) return;
        PreElasticOtherObject(unit);
        touches = true;
    });
    return touches;
}

void LayerPlayer::PreElasticOtherObject(const LayerUnit& other) {
    // The push points away from the other unit and is as long as the overlap. With radii of 0.5
    // each and centres 0.8 apart, the player moves back by 0.2.
    const Vector2 way = Vector2(other.Position()) - Vector2(Position());
    const float overlap = BodyBlockSize() + other.BodyBlockSize() - way.Length();
    const Vector2 push = OffsetOf(GetDegree(way), -overlap);
    if (!TouchMap()) return PlayerPos().Move(push.X, push.Y);
    // Each axis is tried alone, so a wall that stops one of them still lets the player slip out
    // along the other. `from` is read anew each time, so undoing the second step keeps the first.
    for (const Vector2& step : {Vector2(push.X, 0), Vector2(0, push.Y)}) {
        const Vector3 from = Position();
        PlayerPos().Move(step.X, step.Y);
        if (Parent().TouchMap(*this)) PreSetPos(from);
    }
}

}  // namespace Varnis::Game3D::Slave::Layer
