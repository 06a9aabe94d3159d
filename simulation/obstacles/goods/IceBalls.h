#pragma once

#include "platform/lockstep/physics/Contacts3D.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// The balls of the ball game. Whatever a ball touches pushes it away, a character the more the faster it runs
// into it. A ball without upPower stays at height 0; it should float a little above the ground there, since
// each push, also one by the ground, keeps others from pushing it for a moment. When it has left the ground,
// another one comes in.
namespace Simulation::ItemRules {

// Static triggers with this tag are goals.
inline constexpr std::string_view ScoreTag = "ScoreTag";

void Update(Frame& frame, ItemIceBall& item, Lockstep::EntityRef entity);
void OnCollision3D(Frame& frame, ItemIceBall& item, const Lockstep::Collision3D& collision);
void OnTriggerEnter3D(Frame& frame, ItemIceBall& item, const Lockstep::Trigger3D& trigger);

// Puts balls on the field.
void Init(Frame& frame, ItemIceBallControl& item, Lockstep::EntityRef entity);
// Lets a new ball come in at one of the places for that.
void GenerateIceBall(Frame& frame, ItemIceBallControl& item, bool isGold);

}  // namespace Simulation::ItemRules
