#include "simulation/obstacles/fields/Doors.h"

namespace Simulation {

void ItemRules::Init(Frame&, ItemSentroDoorCtrl&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemSentroDoor&, Lockstep::EntityRef) {}
void ItemRules::OnCharacterTriggerEnter3D(Frame&, ItemSentroDoor&, Lockstep::EntityRef,
                                          const Lockstep::Hit3D&) {}

}  // namespace Simulation
