/*
 * Holds the basic rules for obstacles: taking them out, logging their faults, pushing them, and
 * the two simple kinds that react to a touch. An ItemColliderCtrl is destroyed in two steps: a
 * contact sets targetTime, and a later Update compares it with gameTime and calls ItemDestroy.
 */
#include "simulation/obstacles/ItemRules.h"

#include "platform/lockstep/entities/BuiltInComponents.h"
#include "simulation/model/assets/Map.h"

namespace Simulation {
namespace {

// A targetTime of 0 means that the countdown has not begun. Only the first touch sets it, so
// further ones do not put off the end: touched at 12 with a delay of 3, the obstacle goes at 15,
// even if it is touched again at 13.
void ExecuteDestroy(const Frame& frame, ItemColliderDestroy& destroy) {
    if (destroy.state && destroy.targetTime == 0)
        destroy.targetTime = frame.Global().gameTime + destroy.delay;
}

}  // namespace

void ItemRules::ItemDestroy(Frame& frame, Lockstep::EntityRef entity) {
    if (!frame.Exists(entity)) return;
    // The event comes first, while the entity still exists.
    frame.Events.ItemDestroyEvent(entity);
    frame.Destroy(entity);
}

void ItemRules::LogFault(const Frame& frame, Lockstep::EntityRef entity, std::string_view fault) {
    std::string name = entity.ToString();
    const auto* const map = dynamic_cast<const Map*>(frame.Map());
    const auto* const link = frame.TryGet<Lockstep::MapEntityLink>(entity);
    // The name is added only for entities that the map has placed; others are known by their
    // number alone.
    if (map && link) name += ", \"" + map->Names.at(link->MapEntity) + '"';
    frame.Log(Lockstep::LogLevel::Error, "obstacle " + name + ": " + std::string(fault));
}

bool ItemRules::HasPlace(const Frame& frame, Lockstep::EntityRef entity) {
    if (frame.Has<Lockstep::Transform3D>(entity)) return true;
    LogFault(frame, entity, "it has no Transform3D");
    return false;
}

void ItemRules::Throw(Lockstep::Body3D& body, const Lockstep::FixedVector3& direction,
                      Lockstep::Fixed strength) {
    body.AddForce(direction * strength * body.Mass() * 1000);
}

void ItemRules::Init(Frame&, ItemColliderCtrl& item, Lockstep::EntityRef entity) {
    item.entity = entity;
}

void ItemRules::Update(Frame& frame, ItemColliderCtrl& item, Lockstep::EntityRef entity) {
    const ItemColliderDestroy& destroy = item.destroy;
    // item.entity may be empty: obstacles that come during the round, as cannonballs, never go through Init.
    if (destroy.state && destroy.targetTime != 0 && frame.Global().gameTime >= destroy.targetTime)
        ItemDestroy(frame, entity);
}

// The two contact functions divide the work by colliderType, so one obstacle reacts to just one
// sort of contact.
void ItemRules::OnCollisionEnter3D(Frame& frame, ItemColliderCtrl& item, const Lockstep::Collision3D&) {
    if (item.colliderType == ItemColliderType::Enter) ExecuteDestroy(frame, item.destroy);
}

void ItemRules::OnCollision3D(Frame& frame, ItemColliderCtrl& item, const Lockstep::Collision3D&) {
    if (item.colliderType == ItemColliderType::Collider) ExecuteDestroy(frame, item.destroy);
}

void ItemRules::TriggerEnter(Frame&, ItemColliderState& item, Lockstep::EntityRef) {
    ++item.triggerEnterCount;
}

}  // namespace Simulation
