#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// What moves and turns by a plan.
namespace Simulation::ItemRules {

void Init(Frame& frame, ItemPendulum& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemPendulum& item, Lockstep::EntityRef entity);
void Init(Frame& frame, ItemRotate& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemRotate& item, Lockstep::EntityRef entity);
void Init(Frame& frame, ItemMutilRotate& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemMutilRotate& item, Lockstep::EntityRef entity);
void Init(Frame& frame, ItemMove& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemMove& item, Lockstep::EntityRef entity);
void Init(Frame& frame, ItemSurround& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemSurround& item, Lockstep::EntityRef entity);
void Init(Frame& frame, ItemRotAround& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemRotAround& item, Lockstep::EntityRef entity);

}  // namespace Simulation::ItemRules
