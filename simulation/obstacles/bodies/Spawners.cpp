#include "simulation/obstacles/bodies/Spawners.h"

#include "platform/lockstep/assets/AssetDatabase.h"
#include "platform/lockstep/physics/Physics3D.h"
#include "simulation/obstacles/bodies/PhysicsBodies.h"
#include "simulation/obstacles/movers/Movers.h"

namespace Simulation {
namespace {

using Lockstep::AssetRef;
using Lockstep::EntityPrototype;
using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::Transform3D;

// A spawner without a prototype rests. One that needs no time would fill the whole frame within seconds.
void Check(const Frame& frame, EntityRef spawner, AssetRef<EntityPrototype>& prototype, Fixed interval) {
    const bool isKnown = frame.FindAsset(prototype) != nullptr;
    if (isKnown && interval > 0) return;
    prototype = {};
    throw std::invalid_argument(spawner.ToString() +
                                (isKnown ? " has no interval" : " has nothing to spawn"));
}

// What cannot be made ready goes again, and is the last one.
template <class TPrepare>
void Spawn(Frame& frame, AssetRef<EntityPrototype>& prototype, const TPrepare& prepare) {
    const EntityRef entity = frame.Create(prototype);
    try {
        prepare(entity);
    } catch (...) {
        frame.Destroy(entity);
        prototype = {};
        throw;
    }
}

// One that the prototype may have brought along gives way.
template <class TMover>
void AddMover(Frame& frame, EntityRef stone, const TMover& mover) {
    frame.Remove<TMover>(stone);
    ItemRules::Init(frame, frame.Add(stone, ItemRules::Copy(frame, mover)), stone);
}

void Launch(Frame& frame, const ItemLaunchControl& item, EntityRef launcher, EntityRef ball) {
    Transform3D& transform = frame.Get<Transform3D>(ball);
    if (const Transform3D* const from = frame.TryGet<Transform3D>(launcher)) transform = *from;
    auto* const body = frame.TryGet<Lockstep::Body3D>(ball);
    if (body && item.launchMinForce > 0 && item.launchMaxForce >= item.launchMinForce) {
        const Fixed strength = frame.Random().NextInclusive(item.launchMinForce, item.launchMaxForce);
        body->AddForce(transform.Forward() * strength * body->Mass() * 1000);
    }
    auto* const physicsBody = frame.TryGet<ItemPhysicsBody>(ball);
    if (physicsBody && item.launchDisappearTime > 0)
        physicsBody->_dieTime = frame.Global().gameTime + item.launchDisappearTime;
}

}  // namespace

void ItemRules::Init(Frame& frame, ItemRollStone& item, EntityRef entity) {
    item.startPosition = frame.Get<Transform3D>(entity).Position;
    item.cd = Fixed::FromRaw(6553);
    item.canGenerate = true;
    Check(frame, entity, item.stoneEntityPrototype, item.birthCD);
}

void ItemRules::Update(Frame& frame, ItemRollStone& item, EntityRef entity) {
    if (!item.canGenerate || !item.stoneEntityPrototype) return;
    Fixed& wait = item.startDelay > 0 ? item.startDelay : item.cd;
    if (wait > 0) {
        wait -= frame.DeltaTime();
        return;
    }
    item.cd = item.birthCD;
    Spawn(frame, item.stoneEntityPrototype, [&](EntityRef stone) {
        frame.Get<Transform3D>(stone).Position = item.startPosition;
        if (item.moveForceEnum == MoveForceEnum::Pos) return AddMover(frame, stone, item.itemMove);
        // Without a body it would stay where it is, with all that follow.
        frame.Get<Lockstep::Body3D>(stone);
        AddMover(frame, stone, item.itemPhysialMove);
    });
    frame.Events.ItemRollStoneBirthEvent(entity);
}

void ItemRules::Stop(ItemRollStone& item) {
    item.canGenerate = false;
}

void ItemRules::Init(Frame& frame, ItemLaunchControl& item, EntityRef entity) {
    item.startTime = frame.Global().gameTime;
    item.isLaunch = false;
    Check(frame, entity, item.launchBall, item.launchInterval);
}

void ItemRules::Update(Frame& frame, ItemLaunchControl& item, EntityRef entity) {
    const Fixed now = frame.Global().gameTime;
    if (!item.launchBall || now - item.startTime <= (item.isLaunch ? item.launchInterval : item.launchDelay))
        return;
    item.isLaunch = true;
    item.startTime = now;
    Spawn(frame, item.launchBall, [&](EntityRef ball) { Launch(frame, item, entity, ball); });
}

}  // namespace Simulation
