#include "simulation/obstacles/bodies/Bodies.h"

namespace Simulation {

void ItemRules::Init(Frame&, ItemRollStone&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemRollStone&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemPhysialMove&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemPhysicsBody&, Lockstep::EntityRef) {}
void ItemRules::Init(Frame&, ItemLaunchControl&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemLaunchControl&, Lockstep::EntityRef) {}
void ItemRules::Init(Frame&, ItemFollow&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemFollow&, Lockstep::EntityRef) {}
void ItemRules::Stop(ItemRollStone&) {}
void ItemRules::Collision(Frame&, ItemPhysicsBody&, const Lockstep::Collision3D&) {}
void ItemRules::TriggerEnter(Frame&, ItemPhysicsBody&, const Lockstep::Trigger3D&) {}
void ItemRules::AddForce(Frame&, Lockstep::EntityRef, const Lockstep::FixedVector3&,
                         const Lockstep::FixedVector3&) {}

}  // namespace Simulation
