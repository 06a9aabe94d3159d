#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"

// What tilts under characters, takes them along or throws them off.
namespace Simulation::ItemRules {

// --- A bounce pad remembers where it was, so that a blow counts as fast as it came (BouncePads.cpp) ---

void Init(Frame& frame, bounce& pad, Lockstep::EntityRef entity);
void Update(Frame& frame, bounce& pad, Lockstep::EntityRef entity);
// Once everybody has met it.
void LaterUpdate(Frame& frame, bounce& pad, Lockstep::EntityRef entity);

// --- A seesaw tilts to where characters stand, and comes back to rest without them (Seesaws.cpp) ---

void Init(Frame& frame, ItemSeesaw& seesaw, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemSeesaw& seesaw, Lockstep::EntityRef entity);
// A character touches it. Called in every tick of a contact.
void OnCollisionRole(Frame& frame, ItemSeesaw& seesaw, const Lockstep::FixedVector3& point,
                     const Lockstep::FixedVector3& normal);

// --- A parent takes its children along, who can move by themselves as well (Parents.cpp) ---

void Init(Frame& frame, ItemParent& parent, Lockstep::EntityRef entity);
// Once everything else has moved.
void LaterUpdate(Frame& frame, ItemParent& parent, Lockstep::EntityRef entity);
// Whether others can touch its children.
void SetActive(Frame& frame, ItemParent& parent, bool state);

// --- A pipe carries whoever enters it along its points, at an even speed (Pipelines.cpp) ---

void Init(Frame& frame, ItemPipeline& pipe, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemPipeline& pipe, Lockstep::EntityRef entity);
// A character comes in.
void TriggerEnter(Frame& frame, ItemPipeline& pipe, Lockstep::EntityRef character);
// Lets go whoever is still in a pipe that was destroyed.
void OnRemoved(Frame& frame, ItemPipeline& pipe);

}  // namespace Simulation::ItemRules
