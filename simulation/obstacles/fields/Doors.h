#pragma once

#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// Gates with several doors. Some of the doors are loose: their pieces disappear a while after the first
// character has come. All others hold, and may throw characters back. An EntityGroup names the doors of a
// gate, and another one the pieces of a door.
namespace Simulation::ItemRules {

// Chooses the doors that open.
void Init(Frame& frame, ItemSentroDoorCtrl& item, Lockstep::EntityRef entity);

void SetDoorState(Frame& frame, ItemSentroDoor& item, Lockstep::EntityRef entity, bool state);
void Update(Frame& frame, ItemSentroDoor& item, Lockstep::EntityRef entity);
// Only called for doors that open, since all others have no active trigger.
void OnCharacterEnter(const Frame& frame, ItemSentroDoor& item, Lockstep::EntityRef character,
                      const Lockstep::Hit3D& hit);

}  // namespace Simulation::ItemRules
