#include "simulation/obstacles/ItemRules.h"

namespace Simulation {
namespace {

void ExecuteDestroy(const Frame& frame, ItemColliderDestroy& destroy) {
    if (destroy.state && destroy.targetTime == 0)
        destroy.targetTime = frame.Global().gameTime + destroy.delay;
}

}  // namespace

void ItemRules::ItemDestroy(Frame& frame, Lockstep::EntityRef entity) {
    if (!frame.Exists(entity)) return;
    frame.Events.ItemDestroyEvent(entity);
    frame.Destroy(entity);
}

void ItemRules::Init(Frame&, ItemColliderCtrl& item, Lockstep::EntityRef entity) {
    item.entity = entity;
}

void ItemRules::Update(Frame& frame, ItemColliderCtrl& item, Lockstep::EntityRef) {
    const ItemColliderDestroy& destroy = item.destroy;
    if (destroy.state && destroy.targetTime != 0 && frame.Global().gameTime >= destroy.targetTime)
        ItemDestroy(frame, item.entity);
}

void ItemRules::OnCollisionEnter3D(Frame& frame, ItemColliderCtrl& item, const Lockstep::Collision3D&) {
    if (item.colliderType == ItemColliderType::Enter) ExecuteDestroy(frame, item.destroy);
}

void ItemRules::OnCollision3D(Frame& frame, ItemColliderCtrl& item, const Lockstep::Collision3D&) {
    if (item.colliderType == ItemColliderType::Collider) ExecuteDestroy(frame, item.destroy);
}

}  // namespace Simulation
