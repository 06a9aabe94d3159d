#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/frame/Frame.h"

// What keeps its distance to another entity, wherever that one goes. With `isRotation` it also goes around it
// as the other one turns.
namespace Simulation::ItemRules {

void Init(Frame& frame, ItemFollow& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemFollow& item, Lockstep::EntityRef entity);

}  // namespace Simulation::ItemRules
