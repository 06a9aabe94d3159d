#include "simulation/obstacles/bodies/Spawners.h"

#include "platform/lockstep/assets/AssetDatabase.h"
#include "platform/lockstep/physics/Body3D.h"
#include "simulation/obstacles/ItemRules.h"
#include "simulation/obstacles/bodies/PhysicsBodies.h"
#include "simulation/obstacles/movers/Movers.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {
namespace {

using Lockstep::AssetRef;
using Lockstep::EntityPrototype;
using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::FixedVector3;
using Lockstep::Transform3D;

// Things that come without a pause, or never go, would fill the whole frame sooner or later. So such spawners
// do not run.
bool CanSpawn(const Frame& frame, EntityRef spawner, AssetRef<EntityPrototype> prototype, Fixed interval) {
    if (!frame.FindAsset(prototype))
        ItemRules::LogFault(frame, spawner, "it has no prototype to spawn");
    else if (interval <= 0)
        ItemRules::LogFault(frame, spawner, "it has no time between two spawns");
    else
        return true;
    return false;
}
bool HasWay(const Frame& frame, EntityRef spawner, const ItemRollStone& item) {
    using IListExtensions::SafeCount;
    const auto waypoints = frame.Heap().TryResolve(item.itemPhysialMove.pos);
    const auto legs = frame.Heap().TryResolve(item.itemMove.moves);
    const auto ends = [](const OneMove& leg) { return leg.time > 0 && leg.position != FixedVector3::Zero; };
    const bool hasWay = item.moveForceEnum == MoveForceEnum::Power
                            ? SafeCount(waypoints) > 0 && item.itemPhysialMove.power > 0
                            : SafeCount(legs) > 0 && std::all_of(legs.begin(), legs.end(), ends) &&
                                  item.itemMove.startDelay >= 0;
    if (!hasWay) ItemRules::LogFault(frame, spawner, "its stones never get away");
    return hasWay;
}

// Creates a thing. When it cannot be prepared, it is destroyed again, and is the spawner's last one.
template <class TPrepare>
bool Spawn(Frame& frame, EntityRef spawner, AssetRef<EntityPrototype>& prototype, const TPrepare& prepare) {
    const EntityRef entity = frame.Create(prototype);
    try {
        prepare(entity);
        return true;
    } catch (const std::exception& exception) {
        ItemRules::LogFault(frame, spawner, std::string("it spawns something faulty: ") + exception.what());
        frame.Destroy(entity);
        prototype = {};
        return false;
    }
}

// Replaces a mover that the prototype may have brought along.
template <class TMover>
void AddMover(Frame& frame, EntityRef stone, const TMover& mover) {
    frame.Remove<TMover>(stone);
    ItemRules::Init(frame, frame.Add(stone, ItemRules::Copy(frame, mover)), stone);
}

void Launch(Frame& frame, const ItemLaunchControl& item, EntityRef launcher, EntityRef ball) {
    Transform3D& transform = frame.Get<Transform3D>(ball);
    if (const Transform3D* const from = frame.TryGet<Transform3D>(launcher)) transform = *from;
    auto* const body = frame.TryGet<Lockstep::Body3D>(ball);
    if (body && item.launchMinForce > 0 && item.launchMaxForce >= item.launchMinForce)
        ItemRules::Throw(*body, transform.Forward(),
                         frame.Random().NextInclusive(item.launchMinForce, item.launchMaxForce));
    auto* const physicsBody = frame.TryGet<ItemPhysicsBody>(ball);
    if (physicsBody && item.launchDisappearTime > 0)
        physicsBody->_dieTime = frame.Global().gameTime + item.launchDisappearTime;
}

}  // namespace

void ItemRules::Init(Frame& frame, ItemRollStone& item, EntityRef entity) {
    item.canGenerate = HasPlace(frame, entity) &&
                       CanSpawn(frame, entity, item.stoneEntityPrototype, item.birthCD) &&
                       HasWay(frame, entity, item);
    if (!item.canGenerate) return;
    item.startPosition = frame.Get<Transform3D>(entity).Position;
    item.cd = Fixed::FromRaw(6553);
}

void ItemRules::Update(Frame& frame, ItemRollStone& item, EntityRef entity) {
    if (!item.canGenerate || !item.stoneEntityPrototype) return;
    Fixed& wait = item.startDelay > 0 ? item.startDelay : item.cd;
    if (wait > 0) {
        wait -= frame.DeltaTime();
        return;
    }
    item.cd = item.birthCD;
    const bool isThere = Spawn(frame, entity, item.stoneEntityPrototype, [&](EntityRef stone) {
        frame.Get<Transform3D>(stone).Position = item.startPosition;
        if (item.moveForceEnum == MoveForceEnum::Pos) return AddMover(frame, stone, item.itemMove);
        // A stone without a body would not get away either, so this raises an error.
        frame.Get<Lockstep::Body3D>(stone);
        AddMover(frame, stone, item.itemPhysialMove);
    });
    if (isThere) frame.Events.ItemRollStoneBirthEvent(entity);
}

void ItemRules::Stop(ItemRollStone& item) {
    item.canGenerate = false;
}

void ItemRules::Init(Frame& frame, ItemLaunchControl& item, EntityRef entity) {
    item.startTime = frame.Global().gameTime;
    item.isLaunch = false;
    if (!CanSpawn(frame, entity, item.launchBall, item.launchInterval)) item.launchBall = {};
}

void ItemRules::Update(Frame& frame, ItemLaunchControl& item, EntityRef entity) {
    const Fixed now = frame.Global().gameTime;
    if (!item.launchBall || now - item.startTime <= (item.isLaunch ? item.launchInterval : item.launchDelay))
        return;
    item.isLaunch = true;
    item.startTime = now;
    Spawn(frame, entity, item.launchBall, [&](EntityRef ball) { Launch(frame, item, entity, ball); });
}

}  // namespace Simulation
