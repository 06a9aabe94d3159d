#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// Doors, some of which hold.
namespace Simulation::ItemRules {

void Init(Frame& frame, ItemSentroDoorCtrl& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemSentroDoor& item, Lockstep::EntityRef entity);
void OnCharacterTriggerEnter3D(Frame& frame, ItemSentroDoor& item, Lockstep::EntityRef character,
                               const Lockstep::Hit3D& hit);

}  // namespace Simulation::ItemRules
