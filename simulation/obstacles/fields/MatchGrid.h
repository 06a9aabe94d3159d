#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// Cells that show fruits, and open under all who stand on a wrong one.
namespace Simulation::ItemRules {

void Init(Frame& frame, ItemMatchControl& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemMatchControl& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemMatchGrid& item, Lockstep::EntityRef entity);

}  // namespace Simulation::ItemRules
