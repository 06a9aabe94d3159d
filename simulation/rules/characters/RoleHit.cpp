#include "simulation/rules/characters/CharacterParts.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/GTaskRules.h"

namespace Simulation {

using Lockstep::Fixed;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector3;

namespace {

void CountDown(Fixed& time, Fixed by) {
    if (time > 0) time -= by;
}

}  // namespace

void RoleRules::Hit(Frame& frame, Role& role, const FixedVector3& force, const FixedVector3& point) {
    HitData& hit = role.hitData;
    hit.unCancelTime = Below0_05;
    if (!Is(role, IsHited))
        hit.mutilHitTime = 0;
    else if (hit.upTime == 0)
        return;
    if (force.Horizontal() != FixedVector3::Zero) {
        // The character falls forwards or backwards, whichever is the smaller turn.
        const FixedVector3 direction = force.Horizontal().Normalized();
        Lockstep::Transform3D& transform = TransformOf(frame, role);
        const Fixed angle = FixedVector3::Angle(direction, transform.Forward());
        transform.Rotation = FixedQuaternion::LookRotation(angle < 90 ? direction : -direction);
    }
    SetHitDirect(frame, role, force);
    UpdateHitRotate(frame, role);
    RushCancelPre(frame, role, true);
    const HitConfig& config = ConfigOf(frame, role).hitConfig;
    hit.downTime = config.downTime;
    if (hit.upTime == 0) hit.breakTime = config.breakTime;
    frame.Events.PlayerHitDown(role.PlayerRef, force, point);
    hit.upTime = 0;
    SetHitState(frame, role, true);
    TaskHitDownCount(frame, role);
    frame.Events.MatchDataNotice(role.UUID, MatchDataNoticeType::Hit, 1);
}

void RoleRules::SetHitState(Frame& frame, Role& role, bool state) {
    if (state) {
        CancelSkillHit(frame, role, true);
        role.roleAnimatState = RoleAnimatState::HitDown;
    } else if (role.roleAnimatState == RoleAnimatState::HitDown) {
        role.roleAnimatState = RoleAnimatState::None;
    }
    Set(role, IsHited, state);
    SetBodyShape(frame, role, !state);
}

void RoleRules::SetHitDirect(Frame& frame, Role& role, FixedVector3 velocity) {
    velocity.Y = 0;
    if (velocity == FixedVector3::Zero) return;
    const Fixed angle = FixedVector3::SignedAngle(velocity.Normalized(), TransformOf(frame, role).Forward(),
                                                  FixedVector3::Up);
    // Turns the way of the fall by quarters, so that it stays within 45 degrees of where the character looks.
    if (angle >= 135 || angle <= -135)
        velocity = -velocity;
    else if (angle > 45)
        velocity = FixedVector3::Cross(-velocity, FixedVector3::Up);
    else if (angle < -45)
        velocity = FixedVector3::Cross(velocity, FixedVector3::Up);
    role.hitData.hitForward = velocity;
}

void RoleRules::UpdateHitRotate(Frame& frame, Role& role) {
    HitData& hit = role.hitData;
    const FixedVector3 before = hit.velocity;
    hit.velocity = role.finalVelocity;
    if (hit.velocity.Horizontal() == FixedVector3::Zero) return;
    if (hit.hitForward != FixedVector3::Zero) {
        FixedQuaternion& rotation = TransformOf(frame, role).Rotation;
        rotation =
            FixedQuaternion::LerpUnclamped(rotation, FixedQuaternion::LookRotation(hit.hitForward), Below0_1);
    }
    if (FixedVector3::Angle(before, hit.velocity) > 30) hit.mutilHitTime = 0;
}

void RoleRules::UpdateHit(Frame& frame, Role& role) {
    if (!Is(role, IsHited)) return;
    HitData& hit = role.hitData;
    const Fixed deltaTime = frame.DeltaTime();
    if (hit.upTime > 0) {
        hit.upTime -= deltaTime;
        if (hit.upTime > 0) return;
        hit.upTime = 0;
        return SetHitState(frame, role, false);
    }
    CountDown(hit.breakTime, deltaTime);
    CountDown(hit.downTime, deltaTime);
    CountDown(hit.mutilHitTime, deltaTime);
    if (Is(role, IsGrounded)) CancelHit(frame, role);
    CountDown(hit.unCancelTime, deltaTime);
}

void RoleRules::CancelHit(Frame& frame, Role& role) {
    HitData& hit = role.hitData;
    if (!Is(role, IsHited) || hit.unCancelTime > 0 || hit.downTime > 0) return;
    // The speed of what carries the character does not count.
    if ((role.finalVelocity - role.extraVelocityLast).Horizontal().Length() >= 2) return;
    hit.upTime = ConfigOf(frame, role).hitConfig.upTime;
    frame.Events.PlayerHitUp(role.PlayerRef);
}

void RoleRules::HitCancel(Frame& frame, Role& role) {
    role.hitData.upTime = 0;
    SetHitState(frame, role, false);
}

bool RoleRules::HitBreak(Frame& frame, Role& role) {
    if (role.hitData.breakTime > 0 && role.hitData.upTime == 0) return false;
    Lockstep::Body3D& body = BodyOf(frame, role);
    body.Velocity = body.AngularVelocity = {};
    HitCancel(frame, role);
    return true;
}

void RoleRules::MutilHit(Frame& frame, Role& role, const FixedVector3& normal) {
    if (!Is(role, IsHited)) return;
    HitData& hit = role.hitData;
    constexpr Fixed sameWay = 10;        // degrees between the contact's normal and the way of the fall
    const Fixed rollsOn = Fixed(1) / 4;  // seconds, for the figure that players see
    if (hit.downTime <= 0 && FixedVector3::Angle(normal, hit.hitForward) < sameWay)
        hit.mutilHitTime += rollsOn;
    SetHitDirect(frame, role, normal);
}

}  // namespace Simulation
