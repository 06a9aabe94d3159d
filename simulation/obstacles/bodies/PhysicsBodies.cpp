#include "simulation/obstacles/bodies/PhysicsBodies.h"

#include "platform/lockstep/numbers/FixedMath.h"
#include "platform/lockstep/physics/Physics3D.h"
#include "simulation/obstacles/ItemRules.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/utilities/CustomUtilities.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {
namespace {

using Lockstep::Body3D;
using Lockstep::Collision3D;
using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::FixedVector3;
using Lockstep::Transform3D;

// --- From waypoint to waypoint ---

void MoveTo(const FixedVector3& target, ItemPhysialMove& item, Transform3D& transform, Body3D& body) {
    const FixedVector3 way = (target - transform.Position).Horizontal();
    body.ClearForce();
    if (way.X * way.X + way.Z * way.Z > Fixed::FromRaw(16384)) {
        body.AddForce(way.Normalized() * item.power);
        transform.Rotation = Lockstep::FixedQuaternion::Euler({0, transform.Rotation.EulerAngles().Y, 0});
    } else {
        ++item.index;
        body.Velocity = body.AngularVelocity = FixedVector3::Zero;
    }
    if (item.lockX) transform.Position.X = item.startPosition.X;
    if (item.lockZ) transform.Position.Z = item.startPosition.Z;
}

// --- Rolling freely ---

// True once a tick at most. Contacts come in every tick, and several of them in one.
bool CanRespond(const Frame& frame, ItemPhysicsBody& item) {
    const Fixed now = frame.Global().gameTime;
    if (now - item._hitBounceTime < frame.DeltaTime()) return false;
    item._hitBounceTime = now;
    return true;
}

void AddForceTo(Frame& frame, EntityRef entity, const FixedVector3& force) {
    if (Body3D* const body = frame.TryGet<Body3D>(entity)) body->AddForce(force / body->Mass());
}

void CollisionRole(Frame& frame, ItemPhysicsBody& item, Role& role, const Collision3D& collision) {
    if (!CanRespond(frame, item)) return;
    const FixedVector3& normal = collision.Normal;
    const Body3D& ball = frame.Get<Body3D>(collision.Entity);
    const Fixed roleSpeed = RoleRules::GetProjectVelocity(frame, role, normal, false).Length();
    const Fixed ballSpeed = FixedVector3::Project(ball.Velocity, normal).Length();

    const FixedVector3 force = -normal * ballSpeed * ball.Mass() * item.ballToRoleRate;
    frame.Physics().AddForceAt(collision.Other, force, collision.AveragePoint);
    if (item.hitDownSpeed < ballSpeed) {
        RoleRules::Hit(frame, role, force, collision.FirstPoint);
        RoleRules::SendSpeechEvent(frame, role, SpeechType::TriggerItem);
    }
    const Fixed roleMass = frame.Get<Body3D>(collision.Other).Mass();
    frame.Physics().AddForceAt(collision.Entity, normal * roleSpeed * roleMass * item.RoleToBallRate,
                               collision.AveragePoint);
}

void CollisionBounce(Frame& frame, ItemPhysicsBody& item, const bounce& pad, const Collision3D& collision) {
    if (!CanRespond(frame, item)) return;
    const FixedVector3 velocity = FixedVector3::Project(
        frame.Physics().VelocityAt(collision.Other, collision.AveragePoint), collision.Normal);
    const FixedVector3 force =
        ((velocity * pad.powVelocity + collision.Normal * pad.powBase) * item.bounceRate).Horizontal();
    const Fixed strength = Lockstep::FixedMath::Clamp(force.Length(), 0, item.bounceMax);
    AddForceTo(frame, collision.Entity, force.Normalized() * strength);
    frame.Events.BounceEvent(collision.Entity, collision.Other, collision.AveragePoint);
}

}  // namespace

void ItemRules::Init(Frame& frame, ItemPhysialMove& item, EntityRef entity) {
    item.startPosition = frame.Get<Transform3D>(entity).Position;
    if (const auto waypoints = frame.Heap().TryResolve(item.pos))
        for (FixedVector3& waypoint : waypoints) waypoint += item.startPosition;
    item.index = 0;
    item.awake = true;
}

void ItemRules::Update(Frame& frame, ItemPhysialMove& item, EntityRef entity) {
    Body3D* const body = frame.TryGet<Body3D>(entity);
    const auto waypoints = frame.Heap().TryResolve(item.pos);
    if (!item.awake || !body || !waypoints) return;
    if (item.index < waypoints.Count())
        return MoveTo(waypoints[item.index], item, frame.Get<Transform3D>(entity), *body);
    body->ClearForce();
    body->IsActive = false;
    if (item.moveEndCallbackEnum == MoveEndCallbackEnum::Die) ItemDestroy(frame, entity);
}

ItemPhysialMove ItemRules::Copy(Frame& frame, const ItemPhysialMove& item) {
    ItemPhysialMove copy{};
    copy.moveEndCallbackEnum = item.moveEndCallbackEnum;
    copy.lockX = item.lockX;
    copy.lockZ = item.lockZ;
    copy.power = item.power;
    copy.pos = IListExtensions::Copy(frame, item.pos);
    return copy;
}

void ItemRules::ResetPosition(Frame& frame, const ItemPhysialMove& item, EntityRef entity) {
    frame.Get<Transform3D>(entity) = {item.startPosition, item.startRotation};
}

void ItemRules::Update(Frame& frame, ItemPhysicsBody& item, EntityRef entity) {
    if (item._dieTime != 0 && frame.Global().gameTime >= item._dieTime) ItemDestroy(frame, entity);
}

void ItemRules::OnCollision3D(Frame& frame, ItemPhysicsBody& item, const Collision3D& collision) {
    if (!frame.Has<Body3D>(collision.Entity)) return;
    if (Role* const role = frame.TryGet<Role>(collision.Other))
        CollisionRole(frame, item, *role, collision);
    else if (const bounce* const pad = frame.TryGet<bounce>(collision.Other))
        CollisionBounce(frame, item, *pad, collision);
}

void ItemRules::OnTriggerEnter3D(Frame& frame, ItemPhysicsBody&, const Lockstep::Trigger3D& trigger) {
    const ItemTrampoline* const trampoline = frame.TryGet<ItemTrampoline>(trigger.Trigger);
    if (!trampoline) return;
    const auto axis = CustomUtilities::GetItemAxis(frame.Get<Transform3D>(trigger.Trigger), trampoline->axis);
    AddForceTo(frame, trigger.Entity, axis * trampoline->normalPower);
}

void ItemRules::AddForce(Frame& frame, EntityRef entity, const FixedVector3& force,
                         const FixedVector3& point) {
    const ItemRoleHit* const item = frame.TryGet<ItemRoleHit>(entity);
    const Body3D* const body = frame.TryGet<Body3D>(entity);
    if (item && body) frame.Physics().AddForceAt(entity, force * item->pow / body->Mass(), point);
}

}  // namespace Simulation
