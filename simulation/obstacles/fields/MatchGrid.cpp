#include "simulation/obstacles/fields/MatchGrid.h"

namespace Simulation {

void ItemRules::Init(Frame&, ItemMatchControl&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemMatchControl&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemMatchGrid&, Lockstep::EntityRef) {}

}  // namespace Simulation
