#pragma once

#include "platform/lockstep/physics/Body3D.h"
#include "platform/lockstep/physics/Contacts3D.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// Obstacles. What a component does is called after the frame and the component: Update(frame, pendulum,
// entity). ItemSystem calls Init and Update of each kind, and whatever hears of contacts.
namespace Simulation::ItemRules {

// Takes an obstacle out of the battle. The view hears of it; what goes with the end of a round goes silently.
// Nothing happens when it is gone already.
void ItemDestroy(Frame& frame, Lockstep::EntityRef entity);

// What is wrong with an obstacle, for whoever made the map. Errors that its Init or Update raises are logged
// like this, too. Meant for Init, so that it does not come every tick.
void LogFault(const Frame& frame, Lockstep::EntityRef entity, std::string_view fault);
// Whether it has a Transform3D. Logs when it has none.
bool HasPlace(const Frame& frame, Lockstep::EntityRef entity);

// The first push of what comes onto the course. Light and heavy things get equally fast.
void Throw(Lockstep::Body3D& body, const Lockstep::FixedVector3& direction, Lockstep::Fixed strength);

// --- An obstacle that goes a while after it was touched ---

void Init(Frame& frame, ItemColliderCtrl& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemColliderCtrl& item, Lockstep::EntityRef entity);
void OnCollisionEnter3D(Frame& frame, ItemColliderCtrl& item, const Lockstep::Collision3D& collision);
void OnCollision3D(Frame& frame, ItemColliderCtrl& item, const Lockstep::Collision3D& collision);

}  // namespace Simulation::ItemRules
