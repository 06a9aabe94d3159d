#include "simulation/obstacles/movers/Movers.h"

namespace Simulation {

void ItemRules::Init(Frame&, ItemPendulum&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemPendulum&, Lockstep::EntityRef) {}
void ItemRules::Init(Frame&, ItemRotate&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemRotate&, Lockstep::EntityRef) {}
void ItemRules::Init(Frame&, ItemMutilRotate&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemMutilRotate&, Lockstep::EntityRef) {}
void ItemRules::Init(Frame&, ItemMove&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemMove&, Lockstep::EntityRef) {}
void ItemRules::Init(Frame&, ItemSurround&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemSurround&, Lockstep::EntityRef) {}
void ItemRules::Init(Frame&, ItemRotAround&, Lockstep::EntityRef) {}
void ItemRules::Update(Frame&, ItemRotAround&, Lockstep::EntityRef) {}

}  // namespace Simulation
