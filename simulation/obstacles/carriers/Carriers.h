#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/rules/characters/Ground.h"

// What tilts under characters, takes them along or throws them off.
namespace Simulation::ItemRules {

// --- Kinds of ground, one file each ---

// Slows down, and spoils jumps (Mud.cpp).
void OnCharacterEnter(Frame& frame, ItemMud& mud, Lockstep::EntityRef character, const Lockstep::Hit3D& hit);
void OnCharacterExit(Frame& frame, ItemMud& mud, Lockstep::EntityRef character, const Lockstep::Hit3D& hit);
void AddGround(GroundRules& ground, std::type_identity<ItemMud>);

// Speeds up (AccelerationBands.cpp).
void OnCharacterEnter(Frame& frame, ItemAccelerationBands& band, Lockstep::EntityRef character,
                      const Lockstep::Hit3D& hit);
void OnCharacterExit(Frame& frame, ItemAccelerationBands& band, Lockstep::EntityRef character,
                     const Lockstep::Hit3D& hit);
void AddGround(GroundRules& ground, std::type_identity<ItemAccelerationBands>);

// Holds whoever stays in it (SandWalls.cpp).
void OnCharacterEnter(Frame& frame, ItemSandWall& wall, Lockstep::EntityRef character,
                      const Lockstep::Hit3D& hit);
void OnCharacterExit(Frame& frame, ItemSandWall& wall, Lockstep::EntityRef character,
                     const Lockstep::Hit3D& hit);
void AddGround(GroundRules& ground, std::type_identity<ItemSandWall>);

// Throws up (Trampolines.cpp).
void OnCharacterStay(Frame& frame, ItemTrampoline& item, Lockstep::EntityRef character,
                     const Lockstep::Hit3D& hit);
void OnCharacterExit(Frame& frame, ItemTrampoline& item, Lockstep::EntityRef character,
                     const Lockstep::Hit3D& hit);
void AddGround(GroundRules& ground, std::type_identity<ItemTrampoline>);

// Push, sweep along, and leave behind who stands on them (Zones.cpp).
void OnCharacterStay(Frame& frame, TriggerForce& zone, Lockstep::EntityRef character,
                     const Lockstep::Hit3D& hit);
void OnCharacterStay(Frame& frame, TriggerExtraVelocity& zone, Lockstep::EntityRef character,
                     const Lockstep::Hit3D& hit);
void AddGround(GroundRules& ground, std::type_identity<TriggerNoGround>);

// --- A bounce pad remembers where it was, so that a blow counts as fast as it came (BouncePads.cpp) ---

void Init(Frame& frame, bounce& pad, Lockstep::EntityRef entity);
void Update(Frame& frame, bounce& pad, Lockstep::EntityRef entity);
// Once everybody has met it.
void LaterUpdate(Frame& frame, bounce& pad, Lockstep::EntityRef entity);

// --- A seesaw tilts to where characters stand, and comes back to rest without them (Seesaws.cpp) ---

void Init(Frame& frame, ItemSeesaw& seesaw, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemSeesaw& seesaw, Lockstep::EntityRef entity);
void OnCharacterCollision(Frame& frame, ItemSeesaw& seesaw, Lockstep::EntityRef character,
                          const Lockstep::Hit3D& hit);

// --- A parent takes its children along, who can move by themselves as well (Parents.cpp) ---

void Init(Frame& frame, ItemParent& parent, Lockstep::EntityRef entity);
// Once everything else has moved.
void LaterUpdate(Frame& frame, ItemParent& parent, Lockstep::EntityRef entity);
// Whether others can touch its children.
void SetActive(Frame& frame, ItemParent& parent, bool state);

// --- A pipe carries whoever enters it along its points, at an even speed (Pipelines.cpp) ---

void Init(Frame& frame, ItemPipeline& pipe, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemPipeline& pipe, Lockstep::EntityRef entity);
void OnCharacterEnter(Frame& frame, ItemPipeline& pipe, Lockstep::EntityRef character,
                      const Lockstep::Hit3D& hit);
// Lets go whoever is still in a pipe that was destroyed.
void OnRemoved(Frame& frame, ItemPipeline& pipe);

}  // namespace Simulation::ItemRules
