#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// Boards that drop, but for a safe path.
namespace Simulation::ItemRules {

void Init(Frame& frame, ItemDropBoard& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemDropBoard& item, Lockstep::EntityRef entity);
void Init(Frame& frame, ItemDropBoardControl& item, Lockstep::EntityRef entity);
void OnCollisionEnter3D(Frame& frame, ItemDropBoard& item, const Lockstep::Collision3D& collision);
void OnTriggerEnter3D(Frame& frame, ItemDropBoard& item, const Lockstep::Trigger3D& trigger);

}  // namespace Simulation::ItemRules
