#include "simulation/model/frame/ObstacleHooks.h"
#include "simulation/rules/characters/CharacterParts.h"
#include "simulation/rules/characters/RoleRules.h"

namespace Simulation {
namespace {

using Lockstep::Fixed;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector3;

// The speed that covers the way in exactly one tick, with nothing cut off.
Fixed SpeedFor(Fixed way, Fixed deltaTime) {
    const Fixed speed = way / deltaTime;
    return speed * deltaTime < way ? speed + Fixed::FromRaw(1) : speed;
}

}  // namespace

// --- Forces ---

FixedVector3 RoleRules::AddForce(Frame& frame, Role& role, const FixedVector3& force,
                                 const FixedVector3& point) {
    // With the mass of a character, 35, a force of 1 is a speed of 1 for each second that it acts.
    constexpr Fixed Scale = 1225;
    Lockstep::Body3D& body = BodyOf(frame, role);
    const FixedVector3 result = force / body.Mass() * Scale;
    body.AddForce(result);
    if (point != FixedVector3::Zero) frame.Events.PlayerAddForce(role.PlayerRef, result, point);
    return result;
}

FixedVector3 RoleRules::AddForceHead(Frame& frame, Role& role, const FixedVector3& force) {
    return AddForce(frame, role, force, TransformOf(frame, role).Up());
}

// --- What carries it ---

void RoleRules::UpdateGroundVelocity(Frame& frame, Role& role) {
    GroundInfo& ground = role.ground;
    ground.groundVelocity = {};
    ground.groundRotation = {};
    const auto* const carrier = frame.TryGet<Lockstep::Transform3D>(ground.entityRef);
    if (!Is(role, IsGrounded) || !carrier || !frame.Obstacles.Ground.Carries(frame, ground.entityRef)) return;

    const FixedVector3 position = TransformOf(frame, role).Position;
    const FixedQuaternion rotation = carrier->Rotation.Normalized();
    FixedVector3 way = carrier->Position - ground.lastPosition;
    FixedQuaternion turn = FixedQuaternion::Identity;
    if (rotation != ground.lastRotation) {
        ground.groundRotation = carrier->Rotation * ground.lastRotation.Inverse();
        // Turns around the place where the ground was. Otherwise nobody could stand still on ground that
        // turns while it moves.
        const FixedVector3 arm = position - ground.lastPosition;
        way += ground.groundRotation * arm - arm;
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
    if (data.direct.Length() < role.moveSpeed * frame.DeltaTime()) MoveToTargetFinish(frame, role);
}

void RoleRules::MoveToTargetFinish(Frame& frame, Role& role) {
    role.moveToTargetData.awake = false;
    if (Is(role, IsCheerMoving)) MoveToCheerFinish(frame, role);
}

void RoleRules::SetPipeline(Frame& frame, Role& role, const FixedVector3& tDirect, bool state) {
    if (state) {
        CancelSkillHit(frame, role, false);
        role.roleAnimatState = RoleAnimatState::Pipeline;
    } else if (role.roleAnimatState == RoleAnimatState::Pipeline) {
        role.roleAnimatState = RoleAnimatState::None;
    }
    // Also for a character that was knocked down in the pipe, since its state has changed by that.
    BodyOf(frame, role).IsKinematic = state;
    role.Direct = tDirect;
}

}  // namespace Simulation
