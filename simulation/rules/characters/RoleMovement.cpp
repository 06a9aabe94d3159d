#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/model/frame/ObstacleHooks.h"
#include "simulation/rules/bots/BotRules.h"
#include "simulation/rules/characters/CharacterParts.h"
#include "simulation/rules/characters/RoleRules.h"

namespace Simulation {
namespace {

using Lockstep::Fixed;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector3;
using Lockstep::FixedMath::Clamp;
using Lockstep::FixedMath::Max;

// The direction of a stick. Its length is 1 at most, whatever a client sends.
FixedVector3 ToDirect(Lockstep::FixedVector2 direction) {
    const auto isOutside = [](Fixed part) { return part > 1 || part < -1; };
    if (isOutside(direction.X) || isOutside(direction.Y) || direction.SqrLength() > 1)
        direction = direction.Normalized();
    return {direction.X, 0, direction.Y};
}

}  // namespace

// --- Input ---

Input RoleRules::GetInput(Frame& frame, Role& role) {
    Input none;
    Input* input = &none;
    if (role.PlayerType != EPlayerType::AI)
        input = &frame.GetPlayerInput(role.PlayerRef);
    else if (frame.Has<Bot>(role.EntityRef))
        input = &BotRules::GetBotInput(frame, role.EntityRef);
    SetDefaultInput(frame, role, *input);
    return *input;
}

void RoleRules::SetDefaultInput(const Frame& frame, const Role& role, Input& input) {
    const bool isHited = Is(role, IsHited);
    if (!isHited && role.roleAnimatState == RoleAnimatState::None && !Is(role, IsFinished) &&
        GameTime(frame) >= role.unInputTimePoint && (!frame.RuntimeConfig().isNormal || IsActive(role)))
        return;
    // A jump can end a knock-down.
    const Lockstep::ButtonState jump = isHited ? input.Jump : Lockstep::ButtonState();
    input = {};
    input.Jump = jump;
}

// --- Walking ---

void RoleRules::ResetMove(Frame& frame, Role& role) {
    if (!Is(role, IsEnable)) return;
    const RoleConfig& config = ConfigOf(frame, role);
    const bool walks = role.Direct != FixedVector3::Zero && !Is(role, IsRushed);
    role.moveSpeed = walks ? Max(0, Is(role, IsGrounded) ? config.runSpeed : config.airSpeed) : 0;
    role.extraVelocity = {};
    role.moveDirect = role.Direct;
}

void RoleRules::ClearMove(Frame& frame, Role& role) {
    role.Direct = {};
    ResetMove(frame, role);
    ControllerOf(frame, role).Velocity = {};
}

void RoleRules::UpdateRotate(Frame& frame, Role& role) {
    if (role.moveToTargetData.awake) {
        role.Direct = role.moveToTargetData.direct.Normalized();
        return;
    }
    const Input input = GetInput(frame, role);
    role.Direct = ToDirect(input.Direction);
    // On a slide, X steers and Z pushes on.
    if (!Is(role, IsSlideed))
        role.Direct = FixedQuaternion::AngleAxis(input.CameraYaw, FixedVector3::Up) * role.Direct;
}

void RoleRules::UpdateRotation(Frame& frame, Role& role) {
    if (Is(role, IsHited)) return UpdateHitRotate(frame, role);
    if (role.Direct == FixedVector3::Zero) return;
    const Fixed share = Clamp(ConfigOf(frame, role).rotateSpeed * frame.DeltaTime(), 0, 1);
    SetRotation(frame, role,
                FixedQuaternion::LerpUnclamped(TransformOf(frame, role).Rotation,
                                               FixedQuaternion::LookRotation(role.Direct), share));
}

void RoleRules::Move(Frame& frame, Role& role, IMKCCCallbacks3D* callbacks) {
    role.extraVelocityLast = role.extraVelocity;
    const Fixed deltaTime = frame.DeltaTime();
    FixedVector3& position = TransformOf(frame, role).Position;
    const bool isMovedByOthers = UnKccCollider(role);
    if (!isMovedByOthers)
        position = KccRules::StopAtWalls(frame, role.EntityRef, role.lastPosition, position);
    const FixedVector3 from = position;
    role.finalVelocity = (from - role.lastPosition) / deltaTime;
    role.lastPosition = from;
    if (isMovedByOthers) return;

    role._walkDistance += role.moveSpeed;
    role.moveDirect = role.moveDirect.Normalized() * role.moveSpeed;
    ControllerOf(frame, role).MaxSpeed = role.moveSpeed;
    KccRules::Move(frame, role.EntityRef,
                   Is(role, IsHited) ? role.roleShapeData.kccHitDown : role.roleShapeData.kccNormal,
                   role.moveDirect, callbacks);
    position += role.extraVelocity * deltaTime;
    position = KccRules::StopAtWalls(frame, role.EntityRef, from, position);
}

FixedVector3 RoleRules::GetMoveVelocity(const Frame& frame, const Role& role, bool containPhy) {
    const FixedVector3 velocity = frame.Get<MKcc>(role.EntityRef).Velocity;
    return containPhy ? velocity + frame.Get<Lockstep::Body3D>(role.EntityRef).Velocity : velocity;
}

FixedVector3 RoleRules::GetProjectVelocity(const Frame& frame, const Role& role, const FixedVector3& direct,
                                           bool containPhy) {
    return FixedVector3::Project(GetMoveVelocity(frame, role, containPhy), direct);
}

// --- Jump and rush ---

void RoleRules::UpdateAnimat(Frame& frame, Role& role) {
    MKcc& controller = ControllerOf(frame, role);
    const Input input = GetInput(frame, role);
    if (input.Jump.WasPressed()) Jump(frame, role, controller);
    if (input.Rush.WasPressed()) Rush(frame, role, controller);
}

void RoleRules::Jump(Frame& frame, Role& role, MKcc& controller) {
    if (Is(role, IsHited)) {
        if (!HitBreak(frame, role)) return;
        frame.Events.PlayerHitJump(role.PlayerRef);
    }
    if (!frame.Obstacles.Ground.AllowsJump(frame, role)) return;
    const bool isGrounded = Is(role, IsGrounded), isRushed = Is(role, IsRushed),
               isSlideed = Is(role, IsSlideed);
    if (!isGrounded && !isRushed) return Rush(frame, role, controller);
    if (isGrounded && (!isRushed || isSlideed)) {
        controller.Impulse = ControllerConfigOf(frame, role.EntityRef).BaseJumpImpulse;
        frame.Obstacles.Ground.PushOff(role, controller.Impulse);
    } else if (!isGrounded && isSlideed && role.jumpData.doubleJump) {
        controller.Impulse = ConfigOf(frame, role).DoubleJumpImpulse;
        role.jumpData.doubleJump = false;
    } else {
        return;
    }
    frame.Obstacles.Ground.Jump(role);
    BodyOf(frame, role).Velocity.Y = 0;
    controller.Velocity.Y = 0;
    KccRules::Jump(controller, true);
    TransformOf(frame, role).Position.Y += Below0_01;
    frame.Events.PlayerJump(role.PlayerRef);
    frame.Events.MatchDataNotice(role.UUID, MatchDataNoticeType::Jump, 1);
}

void RoleRules::Rush(Frame& frame, Role& role, MKcc&) {
    if (Is(role, IsHited) || Is(role, IsGrounded) || role.Direct == FixedVector3::Zero ||
        !frame.Obstacles.Ground.AllowsRush(role) || Is(role, IsRushed))
        return;
    const RushConfig& rush = ConfigOf(frame, role).rush;
    AddRushVelocity(role, rush, role.Direct.Normalized() * GetRushConfig(frame, role).speed);
    Set(role, IsRushed, true);
    role.rushData._cancelTime = 0;
    role.rushData._rushTime = rush.animat2Time;
    frame.Events.PlayerRush(role.PlayerRef);
    frame.Events.MatchDataNotice(role.UUID, MatchDataNoticeType::Rush, 1);
}

const RushConfig& RoleRules::GetRushConfig(Frame& frame, const Role& role) {
    const RoleConfig& config = ConfigOf(frame, role);
    return Is(role, IsSlideed) ? config.slide : config.rush;
}

void RoleRules::AddRushVelocity(Role& role, const RushConfig& config, const FixedVector3& velocity) {
    FixedVector3& sum = role.rushData._velocity;
    sum += velocity;
    if (sum.Length() > config.maxSpeed) sum = sum.Normalized() * config.maxSpeed;
}

void RoleRules::RushCancelPre(Frame& frame, Role& role, bool forceNoCancelTime) {
    if (!Is(role, IsRushed)) return;
    const Fixed cancelTime = GetRushConfig(frame, role).cancelTime;
    Set(role, IsSlideed, false);
    if (forceNoCancelTime || cancelTime == 0) return RushCancel(role);
    if (role.rushData._cancelTime == 0) role.rushData._cancelTime = cancelTime;
}

void RoleRules::RushCancel(Role& role) {
    role.rushData._cancelTime = 0;
    role.rushData._velocity = {};
    Set(role, IsRushed, false);
}

void RoleRules::UpdateRush(Frame& frame, Role& role) {
    if (!Is(role, IsRushed)) return;
    const Fixed deltaTime = frame.DeltaTime();
    RushData& rush = role.rushData;
    if (rush._cancelTime != 0) {
        rush._cancelTime -= deltaTime;
        if (rush._cancelTime <= 0) RushCancel(role);
    }
    if (rush._rushTime != 0) rush._rushTime -= deltaTime;

    const RushConfig& config = GetRushConfig(frame, role);
    const FixedVector3 planar = GetMoveVelocity(frame, role, false).Horizontal();
    if (role.Direct != FixedVector3::Zero) {
        const Lockstep::Transform3D& transform = TransformOf(frame, role);
        FixedVector3 turn = transform.Right() * role.Direct.X * config.turnSpeed;
        if (Is(role, IsSlideed)) turn *= Max(Below0_1, planar.Length() / config.maxSpeed);
        turn *= deltaTime;
        if (Is(role, IsSlideed) && role.Direct.Z > 0)
            turn += transform.Forward() * role.Direct.Z * config.speed * deltaTime;
        AddRushVelocity(role, config, turn);
    }
    // The character looks where it really goes.
    role.Direct = planar;
    role.moveSpeed =
        Max(0, rush._cancelTime != 0 ? config.cancelSpeed : role.moveSpeed + rush._velocity.Length());
    role.moveDirect = rush._velocity;
}

}  // namespace Simulation
