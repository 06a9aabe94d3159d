#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// What tilts under characters, takes them along or throws them off.
namespace Simulation::ItemRules {

void Init(Frame& frame, ItemSeesaw& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemSeesaw& item, Lockstep::EntityRef entity);
void Init(Frame& frame, ItemParent& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemParent& item, Lockstep::EntityRef entity);
void Init(Frame& frame, ItemPipeline& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemPipeline& item, Lockstep::EntityRef entity);
void Init(Frame& frame, bounce& item, Lockstep::EntityRef entity);
void Update(Frame& frame, bounce& item, Lockstep::EntityRef entity);
void Init(Frame& frame, ItemTrampoline& item, Lockstep::EntityRef entity);
void LaterUpdate(Frame& frame, bounce& item, Lockstep::EntityRef entity);
void LaterUpdate(Frame& frame, ItemParent& item, Lockstep::EntityRef entity);
void OnCollisionRole(Frame& frame, ItemSeesaw& item, const Lockstep::FixedVector3& point,
                     const Lockstep::FixedVector3& normal);
void TriggerEnter(Frame& frame, ItemPipeline& item, Lockstep::EntityRef character);

}  // namespace Simulation::ItemRules
