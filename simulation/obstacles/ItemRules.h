#pragma once

#include "platform/lockstep/physics/Body3D.h"
#include "platform/lockstep/physics/Contacts3D.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// The rules of obstacles. A function for a component takes the frame, the component and its entity:
// Update(frame, pendulum, entity). ItemSystem calls Init and Update of each kind, and the functions for
// contacts.
namespace Simulation::ItemRules {

// Takes an obstacle out of the battle, and tells the view. Does nothing when the obstacle is gone already.
// Obstacles that go at the end of a round are destroyed without this.
void ItemDestroy(Frame& frame, Lockstep::EntityRef entity);

// Logs what is wrong with an obstacle, for the author of the map. Errors in its Init or Update are logged
// like this, too. To be called in Init, so that the fault does not fill the log in every tick.
void LogFault(const Frame& frame, Lockstep::EntityRef entity, std::string_view fault);
// Whether the entity has a Transform3D. Logs a fault when it has none.
bool HasPlace(const Frame& frame, Lockstep::EntityRef entity);

// The first push of a thing that comes onto the course. Light and heavy things get the same speed.
void Throw(Lockstep::Body3D& body, const Lockstep::FixedVector3& direction, Lockstep::Fixed strength);

// --- An obstacle that goes a while after it was touched ---

void Init(Frame& frame, ItemColliderCtrl& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemColliderCtrl& item, Lockstep::EntityRef entity);
void OnCollisionEnter3D(Frame& frame, ItemColliderCtrl& item, const Lockstep::Collision3D& collision);
void OnCollision3D(Frame& frame, ItemColliderCtrl& item, const Lockstep::Collision3D& collision);

// --- An obstacle that counts who has entered it ---

void TriggerEnter(Frame& frame, ItemColliderState& item, Lockstep::EntityRef entity);

}  // namespace Simulation::ItemRules
