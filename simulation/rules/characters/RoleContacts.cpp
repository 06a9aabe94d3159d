#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/ObstacleHooks.h"
#include "simulation/model/systems/ObjectLayer.h"
#include "simulation/rules/characters/CharacterParts.h"
#include "simulation/rules/characters/RoleRules.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::FixedVector3;
using Lockstep::Hit3D;
using Lockstep::FixedMath::Min;

constexpr Fixed SecondsBetweenBounces = Below0_05;
// A bounce from above throws a character up, and does not press it into the ground.
constexpr Fixed WidestFromAbove = 60;    // degrees from straight down
constexpr Fixed HardestFromAbove = 100;  // harder bounces press it down all the same
constexpr Fixed LiftOffGround = 200;
// The ground is searched from this far above a character's place to this far below it, in metres.
constexpr Fixed GroundSearchAbove = Below0_1;
constexpr Fixed GroundSearchBelow = Fixed::FromRaw(6554);  // a little more than 0.1

// The part of a velocity along the normal, without its height.
FixedVector3 SidewaysAlong(const FixedVector3& velocity, const FixedVector3& normal) {
    return FixedVector3::Project(velocity, normal).Horizontal();
}

// Takes acceleration and braking from the ground on which the character stands.
void GroundCollision(Frame& frame, const Role& role, const Hit3D& hit) {
    const Lockstep::StaticCollider3D* const collider =
        hit.IsStatic() ? frame.Physics().FindStatic(hit.StaticCollider) : nullptr;
    // Most static colliders have no GroundConfig.
    if (hit.IsStatic() && (!collider || !collider->Asset)) return;
    const CharacterController3DConfig& config = ControllerConfigOf(frame, role.EntityRef);
    const FixedVector3 foot = TransformOf(frame, role).Position + ConfigOf(frame, role).footOffset;
    if (FixedVector3::Angle(foot - hit.Point, FixedVector3::Up) > config.MaxSlopeAngle) return;
    MKcc& controller = ControllerOf(frame, role);
    if (!collider) {
        controller.Acceleration = config.Acceleration;
        controller.Braking = config.Braking;
    } else if (const auto* const ground = dynamic_cast<const GroundConfig*>(
                   frame.FindAsset<Lockstep::AssetBase>(collider->Asset.Id))) {
        controller.Acceleration = ground->Acceleration;
        controller.Braking = ground->Braking;
    }
}

void OnCollisionSlide(Frame& frame, Role& role, const FixedVector3& normal) {
    if (!RoleRules::Is(role, RoleRules::IsRushed) || role.rushData._cancelTime != 0) return;
    RoleRules::Set(role, RoleRules::IsSlideed, true);
    const RushConfig& slide = ConfigOf(frame, role).slide;
    const FixedVector3 down = normal.Horizontal().Normalized();
    RoleRules::AddRushVelocity(role, slide, down * slide.accelerated * frame.DeltaTime());
}

// A contact with anything but a slide ends the slide, and a character that runs into it falls.
void SlideStateCollision(Frame& frame, Role& role, EntityRef other, const FixedVector3& normal,
                         const FixedVector3& point) {
    if (!RoleRules::Is(role, RoleRules::IsSlideed) || frame.Has<Role>(other)) return;
    RoleRules::Set(role, RoleRules::IsSlideed, false);
    if (SidewaysAlong(role.finalVelocity, normal).Length() <= 1) return;
    RoleRules::Hit(frame, role, normal, point);
    RoleRules::SendSpeechEvent(frame, role, SpeechType::TriggerItem);
}

void HitOtherItem(Frame& frame, Role& role, EntityRef other, const FixedVector3& normal,
                  const FixedVector3& point) {
    const ItemRoleHit* const item = frame.TryGet<ItemRoleHit>(other);
    if (!item) return;
    const Fixed speed = RoleRules::GetProjectVelocity(frame, role, normal, true).Length();
    frame.Obstacles.AddForce(frame, other, -normal * speed * BodyOf(frame, role).Mass(), point);
    if (item->roleAnimat) frame.Events.HitItemEvent(role.PlayerRef);
}

FixedVector3 LimitForce(const FixedVector3& force, Fixed limit) {
    const Fixed Huge = 32768;
    const auto isHuge = [Huge](Fixed part) { return part > Huge || part < -Huge; };
    if (isHuge(force.X) || isHuge(force.Y) || isHuge(force.Z)) return (force / Huge).Normalized() * limit;
    return force.Normalized() * Min(force.Length(), limit);
}

void OnCollisionBounce(Frame& frame, Role& role, EntityRef other, const FixedVector3& normal,
                       const FixedVector3& point) {
    const bounce* const pad = frame.TryGet<bounce>(other);
    if (!pad || GameTime(frame) - role.hitData.bounceTime < SecondsBetweenBounces) return;
    role.hitData.bounceTime = GameTime(frame);

    // The place of the same point of the pad a tick ago.
    const FixedVector3 before =
        pad->lastTransform.ToWorld(frame.Get<Lockstep::Transform3D>(other).ToLocal(point));
    const FixedVector3 padVelocity = (point - before) / frame.DeltaTime();
    MKcc& controller = ControllerOf(frame, role);
    Lockstep::Body3D& body = BodyOf(frame, role);
    const FixedVector3 ownVelocity = controller.Velocity;
    const FixedVector3 ownAlong = FixedVector3::Project(ownVelocity, normal);
    const FixedVector3 bodyAlong = FixedVector3::Project(body.Velocity, normal);
    body.Velocity -= bodyAlong;
    FixedVector3 force =
        (FixedVector3::Project(padVelocity, normal) - bodyAlong - ownAlong) * pad->powVelocity +
        normal * pad->powBase + FixedVector3::Up * pad->powUp;
    if (!RoleRules::Is(role, RoleRules::IsHited) && pad->canHit &&
        FixedVector3::Angle(FixedVector3::Up, -force) < WidestFromAbove && force.Y > -HardestFromAbove &&
        force.Y < LiftOffGround)
        force += FixedVector3::Up * LiftOffGround;
    force = RoleRules::AddForce(frame, role, LimitForce(force, ConfigOf(frame, role).maxBounceForce), point);
    if (pad->canHit) {
        body.Velocity += ownVelocity - ownAlong;
        controller.Velocity.Y = 0;
        RoleRules::Hit(frame, role, force, point);
    }
    frame.Events.BounceEvent(role.EntityRef, other, point);
    RoleRules::SendSpeechEvent(frame, role, SpeechType::TriggerItem);
}

void OnCollision(Frame& frame, Role& role, EntityRef other, FixedVector3 normal, const FixedVector3& point) {
    if (RoleRules::Is(role, RoleRules::IsGrounded)) normal.Y += normal.Y;
    RoleRules::MutilHit(frame, role, normal);
    HitOtherItem(frame, role, other, normal, point);
    SlideStateCollision(frame, role, other, normal, point);
    OnCollisionBounce(frame, role, other, normal, point);
}

}  // namespace

void RoleRules::SetIsGround(Frame& frame, Role& role, int forceIsGround) {
    const FixedVector3 position = TransformOf(frame, role).Position;
    const MKcc& controller = ControllerOf(frame, role);
    const auto below = frame.Physics().CastLine(position + FixedVector3::Up * GroundSearchAbove,
                                                position - FixedVector3::Up * GroundSearchBelow,
                                                ObjectLayerMask::KccCollider);
    const bool isGrounded = forceIsGround == -1 ? below || controller._grounded == 1 : forceIsGround != 0;
    Set(role, IsGrounded, isGrounded);

    GroundInfo& ground = role.ground;
    ground.hit = below ? *below : controller.groundHit;
    if (ground.hit.Entity != ground.entityRef) {
        ground.entityRef = ground.hit.Entity;
        if (const auto* const transform = frame.TryGet<Lockstep::Transform3D>(ground.entityRef)) {
            ground.lastPosition = transform->Position;
            ground.lastRotation = transform->Rotation.Normalized();
        }
    }
    if (!isGrounded) return;
    if (Is(role, IsRushed) && !Is(role, IsSlideed)) {
        const Lockstep::StaticCollider3D* const collider =
            ground.hit.IsStatic() ? frame.Physics().FindStatic(ground.hit.StaticCollider) : nullptr;
        if (!collider || collider->Tag != slideTag) RushCancelPre(frame, role, false);
    }
    frame.Obstacles.Ground.Land(role);
    role.jumpData.doubleJump = true;
}

bool RoleRules::OnCharacterCollision3D(Frame& frame, Role& role, const Hit3D& hit) {
    GroundCollision(frame, role, hit);
    const Fixed limit = ConfigOf(frame, role).speedOfHitdown;
    const Fixed middle =
        TransformOf(frame, role).Position.Y + ControllerConfigOf(frame, role.EntityRef).Radius;
    if (!Is(role, IsHited) && limit != 0 && hit.Point.Y > middle) {
        const FixedVector3 velocity = role.moveDirect + role.extraVelocity;
        if (velocity.SqrLength() > limit * limit && FixedVector3::Dot(velocity, hit.Normal) < 0 &&
            FixedVector3::Project(velocity, hit.Normal).SqrLength() > limit * limit) {
            Hit(frame, role, hit.Normal, hit.Point);
            SendSpeechEvent(frame, role, SpeechType::TriggerItem);
        }
    }
    if (!hit.IsStatic()) {
        OnCollision(frame, role, hit.Entity, hit.Normal, hit.Point);
        return true;
    }
    const Lockstep::StaticCollider3D* const collider = frame.Physics().FindStatic(hit.StaticCollider);
    if (collider && collider->Tag == slideTag)
        OnCollisionSlide(frame, role, hit.Normal);
    else
        SlideStateCollision(frame, role, {}, hit.Normal, hit.Point);
    return true;
}

void RoleRules::ColliderOtherRole(Frame& frame, Role& role, const Hit3D& hit) {
    if (role.skill.hit.state == Dashing) SkillHitColliderOther(frame, role, hit.Entity);
    const Role& other = frame.Get<Role>(hit.Entity);
    if (FixedVector3::Dot(other.finalVelocity, hit.Normal) <= 0) return;
    const HitOtherRoleConfig& push = ConfigOf(frame, other).hitOtherRole;
    AddForce(frame, role,
             FixedVector3::Project(other.finalVelocity, hit.Normal) *
                 (Is(other, IsRushed) ? push.rushPow : push.pow),
             {});
}

void RoleRules::CharacterTrigger3D(Frame& frame, Role& role, IMKCCCallbacks3D* callbacks) {
    const auto now = frame.Heap().Resolve(role.queryHits);
    const auto before = frame.Heap().Resolve(role.lastQueryHits);
    const auto isIn = [](const Hit3D& hit, const auto& hits) {
        return KccRules::HasSameTrigger(hit, {hits.begin(), hits.end()});
    };
    if (callbacks) {
        for (int i = 0; i < before.Count(); ++i)
            if (const Hit3D hit = before[i]; hit.IsTrigger && !isIn(hit, now))
                callbacks->OnCharacterTriggerExit3D(frame, role.EntityRef, hit);
        for (int i = 0; i < now.Count(); ++i) {
            const Hit3D hit = now[i];
            if (!hit.IsTrigger) continue;
            if (!isIn(hit, before)) callbacks->OnCharacterTriggerEnter3D(frame, role.EntityRef, hit);
            callbacks->OnCharacterTrigger3D(frame, role.EntityRef, hit);
        }
    }
    before.CopyFrom(now);
}

void RoleRules::SendSpeechEvent(Frame& frame, Role& role, SpeechType type) {
    if (frame.IsPredicted()) return;
    if (type == SpeechType::TriggerItem) {
        if (role.speechTriggerItemCd >= GameTime(frame)) return;
        role.speechTriggerItemCd = GameTime(frame) + 1;
    }
    frame.Events.SpeechEvent(role.PlayerRef, type);
}

void RoleRules::SendSpeechToAll(Frame& frame, SpeechType type) {
    for (const auto [entity, role] : frame.Walk<Role>()) SendSpeechEvent(frame, *role, type);
}

void RoleRules::TriggerSpeech(Frame& frame, Role& role, Simulation::TriggerSpeech& trigger) {
    if (trigger.speechType != SpeechType::First2DesignProgress_Speed)
        return SendSpeechEvent(frame, role, trigger.speechType);
    if (trigger.isTriggered) return;
    trigger.isTriggered = true;
    SendSpeechToAll(frame, trigger.speechType);
}

}  // namespace Simulation
