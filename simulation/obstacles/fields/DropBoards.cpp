#include "simulation/obstacles/fields/DropBoards.h"

namespace Simulation {

void ItemRules::Init(Frame&, ItemDropBoard&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemDropBoard&, Lockstep::EntityRef) {}
void ItemRules::Init(Frame&, ItemDropBoardControl&, Lockstep::EntityRef) {}
void ItemRules::OnCollisionEnter3D(Frame&, ItemDropBoard&, const Lockstep::Collision3D&) {}
void ItemRules::OnTriggerEnter3D(Frame&, ItemDropBoard&, const Lockstep::Trigger3D&) {}

}  // namespace Simulation
