#pragma once

#include "platform/lockstep/physics/Contacts3D.h"
#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// Balls and boulders, which the physics moves.
namespace Simulation::ItemRules {

// --- Pushed from waypoint to waypoint, and kept upright ---

// The waypoints count from the present place of the entity.
void Init(Frame& frame, ItemPhysialMove& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemPhysialMove& item, Lockstep::EntityRef entity);
// A copy for another entity, with a list of waypoints of its own. Init has to follow. `item` must not have
// gone through Init.
ItemPhysialMove Copy(Frame& frame, const ItemPhysialMove& item);
// Back to `startPosition`, and turned by `startRotation`, which Init does not set.
void ResetPosition(Frame& frame, const ItemPhysialMove& item, Lockstep::EntityRef entity);

// --- Rolls freely, and knocks characters down ---

void Update(Frame& frame, ItemPhysicsBody& item, Lockstep::EntityRef entity);
void OnCollision3D(Frame& frame, ItemPhysicsBody& item, const Lockstep::Collision3D& collision);
void OnTriggerEnter3D(Frame& frame, ItemPhysicsBody& item, const Lockstep::Trigger3D& trigger);

// --- Gives way to characters that run into it: one with ItemRoleHit ---

void AddForce(Frame& frame, Lockstep::EntityRef entity, const Lockstep::FixedVector3& force,
              const Lockstep::FixedVector3& point);

}  // namespace Simulation::ItemRules
