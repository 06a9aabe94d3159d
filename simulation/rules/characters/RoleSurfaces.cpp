/*
 * Lets the course act on a character: areas that slow it or speed it up, triggers that push it,
 * trampolines, ground that moves, and pipes. On entering an area, the item's values are copied
 * into the role, and the Update methods apply them from there without another look at the item.
 * Mud and bands adjust the moveSpeed they find while a sand wall replaces it, so the order of
 * these updates decides the result. What pushes or carries goes into the body's forces or adds up
 * in extraVelocity.
 */
#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/rules/characters/CharacterParts.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/GTaskRules.h"
#include "simulation/rules/utilities/CustomUtilities.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector3;
using Lockstep::FixedMath::Max;
using Lockstep::FixedMath::Min;

FixedVector3 AxisOf(const Frame& frame, EntityRef item, const ItemAxis& axis) {
    return CustomUtilities::GetItemAxis(frame.Get<Lockstep::Transform3D>(item), axis);
}

// The speed that gets there in exactly one tick, with nothing cut off.
Fixed SpeedFor(Fixed way, Fixed deltaTime) {
    // The division can round down, so that the product falls short of the way; one more raw unit
    // makes up for it. With three decimals, a way of 1 in 0.3 seconds gives 3.333, which covers
    // only 0.999, so 3.334 is returned.
    const Fixed speed = way / deltaTime;
    return speed * deltaTime < way ? speed + Fixed::FromRaw(1) : speed;
}

}  // namespace

// --- Areas that hold or speed up ---

void RoleRules::LeaveMissingAreas(Frame& frame, Role& role) {
    // An area destroyed around the character is left here, so its effect does not outlast it. For
    // mud and bands the stored reference is passed on, which is what their exit methods compare
    // with.
    if (role.mudData.entity && !frame.Exists(role.mudData.entity)) TriggerExitMud(role, role.mudData.entity);
    if (role.sanWallData.entity && !frame.Exists(role.sanWallData.entity)) TriggerExitSandWall(role);
    if (const EntityRef band = role.accelerationBandsData.entity; band && !frame.Exists(band))
        TriggerExitAccelerationBands(role, band);
}

void RoleRules::TriggerEnterMud(Frame& frame, Role& role, EntityRef mudEntity) {
    const ItemMud& mud = frame.Get<ItemMud>(mudEntity);
    role.mudData.entity = mudEntity;
    role.mudData.moveSpeedReduce = mud.moveSpeedReduce;
    role.mudData.jumpImpulseReduce = mud.jumpImpulseReduce;
}

// Someone who goes from one mud into another may leave the first after entering the second. Then
// the stored entity is already the second, and this exit must not end its effect.
void RoleRules::TriggerExitMud(Role& role, EntityRef mudEntity) {
    if (role.mudData.entity == mudEntity) role.mudData.entity = {};
}

void RoleRules::UpdateMud(Role& role) {
    if (role.mudData.entity) role.moveSpeed = Max(0, role.moveSpeed - role.mudData.moveSpeedReduce);
}

void RoleRules::TriggerEnterSandWall(Frame& frame, Role& role, EntityRef itemEntity) {
    // A repeated enter of the same wall must not start its time and speed again.
    if (role.sanWallData.entity == itemEntity) return;
    const ItemSandWall& wall = frame.Get<ItemSandWall>(itemEntity);
    role.sanWallData.entity = itemEntity;
    role.sanWallData.time = wall.time;
    role.sanWallData.speed = wall.speed;
    role.sanWallData.brake = wall.brake;
    BodyOf(frame, role).Velocity = {};
}

void RoleRules::TriggerExitSandWall(Role& role) {
    role.sanWallData.entity = {};
    role.sanWallData.time = 0;
}

void RoleRules::UpdateSandWall(Frame& frame, Role& role) {
    SanWallData& wall = role.sanWallData;
    if (!wall.entity) return;
    // The wall slows the character by brake per second until its time is up, then holds it still.
    // With time 1, speed 4 and brake 2, the speed is 3 after half a second and drops from about 2
    // to 0 at the end.
    wall.time -= frame.DeltaTime();
    if (wall.time > 0) wall.speed -= frame.DeltaTime() * wall.brake;
    role.moveSpeed = wall.time > 0 ? Max(0, wall.speed) : 0;
    // Nobody falls in there.
    role.moveDirect.Y = 0;
    ControllerOf(frame, role).Velocity.Y = 0;
}

void RoleRules::TriggerEnterAccelerationBands(Frame& frame, Role& role, EntityRef itemEntity) {
    const ItemAccelerationBands& band = frame.Get<ItemAccelerationBands>(itemEntity);
    AccelerationBandsData& data = role.accelerationBandsData;
    data.entity = itemEntity;
    data.accelerated = band.accelerated;
    data.brake = band.brake;
    data.maxSpeed = band.maxSpeed;
    frame.Events.TriggerEnterAccelerationBandsEvent(role.PlayerRef);
    TaskUseItem(frame, role, GTaskItemType::AccelerationBands);
}

// Only the entity is cleared. data.speed stays, for UpdateAccelerationBands to brake it down bit
// by bit.
void RoleRules::TriggerExitAccelerationBands(Role& role, EntityRef itemEntity) {
    if (role.accelerationBandsData.entity == itemEntity) role.accelerationBandsData.entity = {};
}

void RoleRules::UpdateAccelerationBands(Frame& frame, Role& role) {
    AccelerationBandsData& data = role.accelerationBandsData;
    if (data.entity) {
        if (data.speed < data.maxSpeed)
            data.speed = Min(data.maxSpeed, data.speed + data.accelerated * frame.DeltaTime());
    } else if (data.speed > 0) {
        data.speed = Max(0, data.speed - data.brake * frame.DeltaTime());
    }
    role.moveSpeed = Max(0, role.moveSpeed + data.speed);
}

// --- Forces ---

void RoleRules::TriggerForce(Frame& frame, Role& role, EntityRef itemEntity) {
    const auto& trigger = frame.Get<Simulation::TriggerForce>(itemEntity);
    AddForce(frame, role, AxisOf(frame, itemEntity, trigger.axis) * trigger.pow, {});
}

void RoleRules::TriggerExtraVelocity(Frame& frame, Role& role, EntityRef itemEntity) {
    const auto& trigger = frame.Get<Simulation::TriggerExtraVelocity>(itemEntity);
    role.extraVelocity += AxisOf(frame, itemEntity, trigger.axis) * trigger.speed;
}

FixedVector3 RoleRules::AddForce(Frame& frame, Role& role, const FixedVector3& force,
                                 const FixedVector3& point) {
    // With the mass of a character, 35, a force of 1 is a speed of 1 for each second that it acts.
    constexpr Fixed Scale = 1225;
    // The mass counts twice, here and when the body turns force into speed. A force of 2 on mass
    // 35 becomes 2 / 35 * 1225 = 70, and 70 / 35 gives 2 per second.
    Lockstep::Body3D& body = BodyOf(frame, role);
    const FixedVector3 result = force / body.Mass() * Scale;
    body.AddForce(result);
    if (point != FixedVector3::Zero) frame.Events.PlayerAddForce(role.PlayerRef, result, point);
    return result;
}

FixedVector3 RoleRules::AddForceHead(Frame& frame, Role& role, const FixedVector3& force) {
    return AddForce(frame, role, force, TransformOf(frame, role).Up());
}

void RoleRules::TriggerEnterTrampoline(Frame& frame, Role& role, EntityRef itemEntity,
                                       const FixedVector3& point) {
    if (role.trampolineData.IsTrampolineed) return;
    const ItemTrampoline& item = frame.Get<ItemTrampoline>(itemEntity);
    role.trampolineData.cd = Fixed::Half;
    role.trampolineData.IsTrampolineed = true;
    // Without this the fall would use up part of the push, and the bounce would depend on the
    // height of the fall.
    BodyOf(frame, role).Velocity.Y = 0;
    ControllerOf(frame, role).Velocity.Y = 0;
    AddForce(frame, role,
             AxisOf(frame, itemEntity, item.axis) * (Is(role, IsRushed) ? item.rushPower : item.normalPower),
             {});
    role.jumpData.doubleJump = true;
    RushCancelPre(frame, role, true);
    CancelHit(frame, role);
    TaskUseItem(frame, role, GTaskItemType::Trampoline);
    frame.Events.TrampolineEvent(itemEntity, point);
}

void RoleRules::TriggerExitTrampoline(Role& role) {
    role.trampolineData.IsTrampolineed = false;
}

void RoleRules::UpdateTrampoline(Frame& frame, Role& role) {
    // Frees the trampoline for the next bounce after half a second, even if no exit has come.
    TrampolineData& data = role.trampolineData;
    if (data.cd <= 0) return;
    data.cd -= frame.DeltaTime();
    if (data.cd <= 0) data = {};
}

// --- What carries it ---

void RoleRules::UpdateGroundVelocity(Frame& frame, Role& role) {
    GroundInfo& ground = role.ground;
    ground.groundVelocity = {};
    ground.groundRotation = {};
    // lastPosition and lastRotation stay as they are on the early return, so a new entityRef needs
    // the pose of its carrier stored with it, or the first way would be measured from elsewhere.
    const auto* const carrier = frame.TryGet<Lockstep::Transform3D>(ground.entityRef);
    if (!Is(role, IsGrounded) || !carrier || frame.Has<TriggerNoGround>(ground.entityRef)) return;

    const FixedVector3 position = TransformOf(frame, role).Position;
    const FixedQuaternion rotation = carrier->Rotation.Normalized();
    FixedVector3 way = carrier->Position - ground.lastPosition;
    FixedQuaternion turn = FixedQuaternion::Identity;
    if (rotation != ground.lastRotation) {
        ground.groundRotation = carrier->Rotation * ground.lastRotation.Inverse();
        // Around where the ground was, or nobody could stand still on what turns while it moves.
        const FixedVector3 arm = position - ground.lastPosition;
        // A character 2 to the X side of a ground that makes half a turn has its arm go from (2,
        // 0, 0) to (-2, 0, 0), so way gains (-4, 0, 0).
        way += ground.groundRotation * arm - arm;
        // Just the turn around Y is handed on, so tilting ground does not tilt the character.
        turn = FixedQuaternion::AngleAxis(ground.groundRotation.EulerAngles().Y, FixedVector3::Up);
    }
    const Fixed deltaTime = frame.DeltaTime();
    ground.groundVelocity = {SpeedFor(way.X, deltaTime), SpeedFor(way.Y, deltaTime),
                             SpeedFor(way.Z, deltaTime)};
    ground.lastPosition = carrier->Position;
    ground.lastRotation = rotation;
    role.extraVelocity += ground.groundVelocity;
    ground.groundRotation = turn;
    if (turn != FixedQuaternion::Identity)
        SetRotation(frame, role, turn.Normalized() * TransformOf(frame, role).Rotation);
}

void RoleRules::SetMoveToTarget(Frame& frame, Role& role, const FixedVector3& targetPosition) {
    MoveToTargetData& data = role.moveToTargetData;
    data.awake = true;
    data.targetPosition = targetPosition;
    data.direct = (targetPosition - TransformOf(frame, role).Position).Horizontal();
}

void RoleRules::UpdateMoveToTarget(Frame& frame, Role& role) {
    MoveToTargetData& data = role.moveToTargetData;
    if (!data.awake) return;
    data.direct = (data.targetPosition - TransformOf(frame, role).Position).Horizontal();
    // Arrived when less than one tick's way is left: at speed 5 and a tick of 0.02, below 0.1. At
    // moveSpeed 0 this is never true.
    if (data.direct.Length() < role.moveSpeed * frame.DeltaTime()) MoveToTargetFinish(frame, role);
}

void RoleRules::MoveToTargetFinish(Frame& frame, Role& role) {
    // Cleared first, so a new target set from MoveToCheerFinish would stay awake.
    role.moveToTargetData.awake = false;
    if (Is(role, IsCheerMoving)) MoveToCheerFinish(frame, role);
}

void RoleRules::SetPipeline(Frame& frame, Role& role, const FixedVector3& tDirect, bool state) {
    if (state)
        role.roleAnimatState = RoleAnimatState::Pipeline;
    else if (role.roleAnimatState == RoleAnimatState::Pipeline)
        role.roleAnimatState = RoleAnimatState::None;
    // Also for whoever was knocked down in there, and is in the pipe no longer by its state.
    BodyOf(frame, role).IsKinematic = state;
    role.Direct = tDirect;
}

}  // namespace Simulation
