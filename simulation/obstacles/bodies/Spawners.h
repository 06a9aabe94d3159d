#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// Obstacles that bring one thing after the other onto the course. When one of the things is faulty, no more
// come.
namespace Simulation::ItemRules {

// --- Stones, which a mover then takes on their way. Each gets one of its own. ---

void Init(Frame& frame, ItemRollStone& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemRollStone& item, Lockstep::EntityRef entity);
void Stop(ItemRollStone& item);

// --- Balls, pushed to where the launcher looks, and left to the physics ---

void Init(Frame& frame, ItemLaunchControl& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemLaunchControl& item, Lockstep::EntityRef entity);

}  // namespace Simulation::ItemRules
