#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// The balls of the ball game.
namespace Simulation::ItemRules {

void Init(Frame& frame, ItemIceBallControl& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemIceBall& item, Lockstep::EntityRef entity);
void OnCollision3D(Frame& frame, ItemIceBall& item, const Lockstep::Collision3D& collision);
void OnTriggerEnter3D(Frame& frame, ItemIceBall& item, const Lockstep::Trigger3D& trigger);
void GenerateIceBall(Frame& frame, ItemIceBallControl& item, bool isGold);

}  // namespace Simulation::ItemRules
