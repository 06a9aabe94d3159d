#include "simulation/obstacles/goods/IceBalls.h"

namespace Simulation {

void ItemRules::Init(Frame&, ItemIceBallControl&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemIceBall&, Lockstep::EntityRef) {}
void ItemRules::OnCollision3D(Frame&, ItemIceBall&, const Lockstep::Collision3D&) {}
void ItemRules::OnTriggerEnter3D(Frame&, ItemIceBall&, const Lockstep::Trigger3D&) {}
void ItemRules::GenerateIceBall(Frame&, ItemIceBallControl&, bool) {}

}  // namespace Simulation
