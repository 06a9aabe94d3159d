#include "simulation/obstacles/goods/IceBalls.h"

#include "simulation/model/systems/ObjectLayer.h"
#include "simulation/obstacles/ItemRules.h"
#include "simulation/rules/characters/CharacterParts.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/FightRules.h"
#include "simulation/rules/utilities/CustomUtilities.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {

using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::FixedVector3;
using Lockstep::Transform3D;

void ItemRules::Update(Frame& frame, ItemIceBall& item, EntityRef entity) {
    if (item.upPower != 0) return;
    auto* const transform = frame.TryGet<Transform3D>(entity);
    if (!transform) return;
    transform->Position.Y = 0;
    // Who jumps into it pushes it up. It must not rise over the boards within a tick.
    constexpr Fixed fastest = 20;  // metres a second
    if (auto* const body = frame.TryGet<Lockstep::Body3D>(entity))
        CustomUtilities::SetMax(body->Velocity.Y, fastest);
    constexpr Fixed deep = 100;  // metres
    auto* const control = frame.TryGetSingleton<ItemIceBallControl>();
    if (!control ||
        frame.Physics().CastLine(transform->Position + FixedVector3::Up,
                                 transform->Position - FixedVector3::Up * deep, ObjectLayerMask::Ground))
        return;
    // Many at once can push a ball through the boards. Another one comes in for it.
    const bool isGold = item.type == IceBallEnum::Gold;
    ItemDestroy(frame, entity);
    GenerateIceBall(frame, *control, isGold);
}

void ItemRules::OnCollision3D(Frame& frame, ItemIceBall& item, const Lockstep::Collision3D& collision) {
    // All who touch the ball in the same tick push it. Otherwise it would belong to those who came into the
    // match first, since their contacts do, too.
    const Fixed now = GameTime(frame);
    if (item.time != now && now - item.time < Below0_1) return;
    item.time = now;
    const FixedVector3 normal = collision.Normal.Normalized();
    FixedVector3 force = normal * item.power + FixedVector3::Up * item.upPower;
    if (const Role* const role = frame.TryGet<Role>(collision.Other)) {
        const FixedVector3 velocity = BodyOf(frame, *role).Velocity + role->moveDirect;
        const FixedVector3 along = FixedVector3::Project(velocity, normal);
        force *= along.X * along.X + along.Y * along.Y + along.Z * along.Z;
        item.playerEntityRef = collision.Other;
    }
    if (item.upPowerMax != 0) CustomUtilities::SetMax(force.Y, item.upPowerMax);
    const FixedVector3 point = collision.AveragePoint;
    const Fixed height = frame.Get<Transform3D>(collision.Entity).Position.Y;
    frame.Physics().AddForceAt(collision.Entity, force, {point.X, height, point.Z});
}

void ItemRules::OnTriggerEnter3D(Frame& frame, ItemIceBall& item, const Lockstep::Trigger3D& trigger) {
    const Lockstep::StaticCollider3D* const goal = frame.Physics().FindStatic(trigger.StaticCollider);
    if (!goal || goal->Tag != ScoreTag) return;
    if (auto* const body = frame.TryGet<Lockstep::Body3D>(trigger.Entity)) {
        body->ClearForce();
        body->ClearTorque();
        body->Velocity = {};
    }
    // Counts the goal while this ball still exists: a golden ball counts when the next one is chosen.
    FightRules::AddIceBallScore(frame, frame.fight(), item.score, goal->Name, item.playerEntityRef);
    frame.Events.ShowEffect(EffectType::IceBallDisappear, frame.Get<Transform3D>(trigger.Entity).Position,
                            {});
    ItemDestroy(frame, trigger.Entity);
}

void ItemRules::Init(Frame& frame, ItemIceBallControl& item, EntityRef entity) {
    const auto places = frame.Heap().TryResolve(item.initPos);
    if (IListExtensions::SafeCount(places) == 0 ||
        IListExtensions::SafeCount(frame.Heap().TryResolve(item.birthPos)) == 0)
        LogFault(frame, entity, "ItemIceBallControl has no initPos or no birthPos, so no new balls come");
    if (!frame.FindAsset(item.commonIceBall) || !frame.FindAsset(item.goldIceBall))
        LogFault(frame, entity, "ItemIceBallControl lacks one of its balls");
    for (int i = 0; i < IListExtensions::SafeCount(places); ++i) {
        const EntityRef ball = frame.Create(item.commonIceBall);
        if (!ball) return;
        frame.Get<Transform3D>(ball) = {
            places[i], Lockstep::FixedQuaternion::AngleAxis(frame.Random().Next(Fixed::Zero, Fixed(180)),
                                                            FixedVector3::Up)};
    }
}

void ItemRules::GenerateIceBall(Frame& frame, ItemIceBallControl& item, bool isGold) {
    const auto births = frame.Heap().TryResolve(item.birthPos);
    const auto starts = frame.Heap().TryResolve(item.initPos);
    if (IListExtensions::SafeCount(births) == 0 || IListExtensions::SafeCount(starts) == 0) return;
    const EntityRef ball = frame.Create(isGold ? item.goldIceBall : item.commonIceBall);
    if (!ball) return;
    const FixedVector3 place = births[frame.Random().Next(0, births.Count())];
    frame.Get<Transform3D>(ball).Position = place;
    if (auto* const body = frame.TryGet<Lockstep::Body3D>(ball))
        Throw(*body, (starts[0] - place).Normalized(), item.birthForce);
    frame.Events.ShowIceBall(ball);
    if (isGold) RoleRules::SendSpeechToAll(frame, SpeechType::BirthGlodBall);
}

}  // namespace Simulation
