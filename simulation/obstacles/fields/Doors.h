#pragma once

#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// Gates with several doors. The pieces of some of them are loose, and go a while after the first character
// came; all others hold, and may throw characters back. Gates and doors each name theirs in an EntityGroup.
namespace Simulation::ItemRules {

// Chooses the doors that open.
void Init(Frame& frame, ItemSentroDoorCtrl& item, Lockstep::EntityRef entity);

void SetDoorState(Frame& frame, ItemSentroDoor& item, Lockstep::EntityRef entity, bool state);
void Update(Frame& frame, ItemSentroDoor& item, Lockstep::EntityRef entity);
// Comes only to doors that open.
void OnCharacterEnter(const Frame& frame, ItemSentroDoor& item, Lockstep::EntityRef character,
                      const Lockstep::Hit3D& hit);

}  // namespace Simulation::ItemRules
