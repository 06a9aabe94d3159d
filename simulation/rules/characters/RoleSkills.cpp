#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/rules/characters/CharacterParts.h"
#include "simulation/rules/characters/RoleRules.h"

namespace Simulation {
namespace {

using Lockstep::Fixed;
using Lockstep::FixedVector3;

bool IsReady(const Frame& frame, const Role& role) {
    return GameTime(frame) - role.skill.lastSkillTime >= role.playerSkill.maxCD &&
           RoleRules::CanUseSkill(frame, role);
}

// The nearest character in front of this one that can be pushed or pulled. Of two at the same distance, the
// later one.
Role* FindTarget(Frame& frame, const Role& role, Fixed range, Fixed maxAngle) {
    const Lockstep::Transform3D& own = TransformOf(frame, role);
    const FixedVector3 forward = own.Forward();
    Role* found = nullptr;
    Fixed nearest = range * range;
    for (const auto [entity, other] : frame.Walk<Role>()) {
        if (entity == role.EntityRef) continue;
        const FixedVector3 way = frame.Get<Lockstep::Transform3D>(entity).Position - own.Position;
        if (way.SqrLength() > nearest || FixedVector3::Angle(forward, way) > maxAngle ||
            !RoleRules::CanUseSkill(frame, *other))
            continue;
        nearest = way.SqrLength();
        found = other;
    }
    return found;
}

// Uses the skill up, whether there is a target or not. Returns the target, or null.
template <class TSkill>
Role* Release(Frame& frame, Role& role, const TSkill& skill, SkillType type) {
    RoleRules::UnInputTimePoint(role, GameTime(frame) + skill.unInputTimeSelf);
    role.skill.lastSkillTime = GameTime(frame);
    frame.Events.SkillReleaseEvent(role.PlayerRef, type);
    return FindTarget(frame, role, skill.range, skill.maxAngle);
}

// Whichever skill it was, it counts as a shove by `by`.
void Suffer(Frame& frame, Role& target, Fixed unInputTime, const Role& by) {
    RoleRules::UnInputTimePoint(target, GameTime(frame) + unInputTime);
    RoleRules::SendSpeechEvent(frame, target, SpeechType::BeSkill);
    frame.Events.MatchDataNotice(by.UUID, MatchDataNoticeType::Shove, 1);
}

void SkillHitAddForce(Frame& frame, Role& role) {
    const SkillHit& skill = SkillsOf(frame, role).hit;
    const Lockstep::EntityRef entity = role.skill.hit.skillTarget;
    // The target may have left meanwhile.
    Role* const target = frame.TryGet<Role>(entity);
    if (!target || entity == role.EntityRef) return;
    const FixedVector3 position = TransformOf(frame, *target).Position;
    const Lockstep::Transform3D& own = TransformOf(frame, role);
    if (FixedVector3::Distance(own.Position, position) > skill.range) return;
    const FixedVector3 force = own.Forward().Normalized() * skill.impulse;
    RoleRules::AddForceHead(frame, *target, force);
    RoleRules::Hit(frame, *target, force, position);
    Suffer(frame, *target, skill.unInputTime, role);
}

}  // namespace

bool RoleRules::CanUseSkill(const Frame& frame, const Role& role) {
    return role.roleAnimatState == RoleAnimatState::None && !Is(role, IsHited) && Is(role, IsGrounded) &&
           frame.Get<MKcc>(role.EntityRef)._jumped != 1 && !Is(role, IsRushed) && !Is(role, IsSlideed);
}

void RoleRules::UnInputTimePoint(Role& role, Fixed time) {
    role.unInputTimePoint = Lockstep::FixedMath::Max(role.unInputTimePoint, time);
}

void RoleRules::UpdateSkill(Frame& frame, Role& role) {
    if (GetInput(frame, role).Skill.WasPressed()) {
        if (role.playerSkill.type == SkillType::Hit) ExecuteHitSkill(frame, role);
        if (role.playerSkill.type == SkillType::Pull) ExecutePullSkill(frame, role);
        if (role.playerSkill.type == SkillType::Push) ExecutePushSkill(frame, role);
    }
    UpdateSkillHit(frame, role);
}

void RoleRules::ExecutePushSkill(Frame& frame, Role& role) {
    if (!IsReady(frame, role)) return;
    const SkillPush& skill = SkillsOf(frame, role).push;
    frame.Log(Lockstep::LogLevel::Debug, "#### 触发了 ExecutePushSkill ==========");
    Role* const target = Release(frame, role, skill, SkillType::Push);
    if (!target) return;
    AddForceHead(frame, *target, TransformOf(frame, role).Forward().Normalized() * skill.impulse);
    Suffer(frame, *target, skill.unInputTime, role);
}

void RoleRules::ExecutePullSkill(Frame& frame, Role& role) {
    if (!IsReady(frame, role)) return;
    const SkillPull& skill = SkillsOf(frame, role).pull;
    frame.Log(Lockstep::LogLevel::Debug, "#### 触发了 ExecutePullSkill ==========");
    Role* const target = Release(frame, role, skill, SkillType::Pull);
    if (!target) return;
    // Pulls the target to a place beside this character, on the side where the target is.
    const Lockstep::Transform3D& own = TransformOf(frame, role);
    const FixedVector3 position = TransformOf(frame, *target).Position;
    const bool isLeft = FixedVector3::Cross(own.Forward(), position - own.Position).Y < 0;
    const FixedVector3 aim = own.Position + (isLeft ? -own.Right() : own.Right());
    AddForceHead(frame, *target, (aim - position).Normalized() * skill.impulse);
    Suffer(frame, *target, skill.unInputTime, role);
}

void RoleRules::ExecuteHitSkill(Frame& frame, Role& role) {
    if (!IsReady(frame, role)) return;
    role.skill.lastSkillTime = GameTime(frame);
    role.skill.hit.state = Dashing;
    role.roleAnimatState = RoleAnimatState::ReleaseSkillHit;
    role.skill.hit.time = GameTime(frame) + SkillsOf(frame, role).hit.runTime;
    frame.Events.SkillReleaseEvent(role.PlayerRef, SkillType::Hit);
}

void RoleRules::UpdateSkillHit(Frame& frame, Role& role) {
    SkillDataHit& hit = role.skill.hit;
    if (role.roleAnimatState != RoleAnimatState::ReleaseSkillHit || hit.state == Idle) return;
    const Fixed time = GameTime(frame);
    if (hit.state == Dashing) {
        const SkillHit& skill = SkillsOf(frame, role).hit;
        if (hit.time >= time) {
            role.extraVelocity += TransformOf(frame, role).Forward() * skill.speed;
            return;
        }
        hit.state = Missed;
        hit.time = time + skill.endTime;
        frame.Events.SkillHitEvent(role.PlayerRef, Missed);
        return;
    }
    if (hit.state == Struck && hit.forceTime != 0 && hit.forceTime < time) {
        SkillHitAddForce(frame, role);
        hit.forceTime = 0;
    }
    if (hit.time < time) CancelSkillHit(frame, role, false);
}

void RoleRules::SkillHitColliderOther(Frame& frame, Role& role, Lockstep::EntityRef other) {
    SkillDataHit& hit = role.skill.hit;
    if (role.roleAnimatState != RoleAnimatState::ReleaseSkillHit || hit.state != Dashing) return;
    const SkillHit& skill = SkillsOf(frame, role).hit;
    hit.state = Struck;
    hit.time = GameTime(frame) + skill.endTime;
    hit.skillTarget = other;
    hit.forceTime = GameTime(frame) + skill.forceTime;
    frame.Events.SkillHitEvent(role.PlayerRef, Struck);
}

void RoleRules::CancelSkillHit(Frame& frame, Role& role, bool force) {
    if (role.roleAnimatState != RoleAnimatState::ReleaseSkillHit) return;
    role.roleAnimatState = RoleAnimatState::None;
    SkillDataHit& hit = role.skill.hit;
    hit.state = Idle;
    hit.time = hit.forceTime = 0;
    hit.skillTarget = {};
    if (!force) frame.Events.SkillHitEvent(role.PlayerRef, Idle);
}

}  // namespace Simulation
