#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// What physics drives: stones, and whatever throws and follows them.
namespace Simulation::ItemRules {

void Init(Frame& frame, ItemRollStone& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemRollStone& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemPhysialMove& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemPhysicsBody& item, Lockstep::EntityRef entity);
void Init(Frame& frame, ItemLaunchControl& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemLaunchControl& item, Lockstep::EntityRef entity);
void Init(Frame& frame, ItemFollow& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemFollow& item, Lockstep::EntityRef entity);
void Stop(ItemRollStone& item);
void Collision(Frame& frame, ItemPhysicsBody& item, const Lockstep::Collision3D& collision);
void TriggerEnter(Frame& frame, ItemPhysicsBody& item, const Lockstep::Trigger3D& trigger);
void AddForce(Frame& frame, Lockstep::EntityRef entity, const Lockstep::FixedVector3& force,
              const Lockstep::FixedVector3& point);

}  // namespace Simulation::ItemRules
