#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// What characters pick up.
namespace Simulation::ItemRules {

void Init(Frame& frame, ItemGoods& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemGoods& item, Lockstep::EntityRef entity);
void Init(Frame& frame, ItemGoodsControl& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemGoodsControl& item, Lockstep::EntityRef entity);
void OnTriggerEnter3D(Frame& frame, ItemGoods& item, Lockstep::EntityRef character,
                      Lockstep::EntityRef entity);

}  // namespace Simulation::ItemRules
