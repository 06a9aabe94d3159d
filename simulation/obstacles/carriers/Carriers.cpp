#include "simulation/obstacles/carriers/Carriers.h"

namespace Simulation {

void ItemRules::Init(Frame&, ItemSeesaw&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemSeesaw&, Lockstep::EntityRef) {}
void ItemRules::Init(Frame&, ItemParent&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemParent&, Lockstep::EntityRef) {}
void ItemRules::Init(Frame&, ItemPipeline&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemPipeline&, Lockstep::EntityRef) {}
void ItemRules::Init(Frame&, bounce&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, bounce&, Lockstep::EntityRef) {}
void ItemRules::Init(Frame&, ItemTrampoline&, Lockstep::EntityRef) {}
void ItemRules::LaterUpdate(Frame&, bounce&, Lockstep::EntityRef) {}
void ItemRules::LaterUpdate(Frame&, ItemParent&, Lockstep::EntityRef) {}
void ItemRules::OnCollisionRole(Frame&, ItemSeesaw&, const Lockstep::FixedVector3&,
                                const Lockstep::FixedVector3&) {}
void ItemRules::TriggerEnter(Frame&, ItemPipeline&, Lockstep::EntityRef) {}

}  // namespace Simulation
