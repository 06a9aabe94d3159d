#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/frame/Frame.h"

// Obstacles that keep their distance to another entity, wherever that one goes. With `isRotation` they also
// go around it when it turns.
namespace Simulation::ItemRules {

void Init(Frame& frame, ItemFollow& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemFollow& item, Lockstep::EntityRef entity);

}  // namespace Simulation::ItemRules
