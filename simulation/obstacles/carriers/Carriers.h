#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/model/frame/ObstacleHooks.h"

// Obstacles that tilt under characters, take them along or throw them off.
namespace Simulation::ItemRules {

// --- Kinds of ground, one file each ---

// Mud slows characters down, and weakens their jumps (Mud.cpp).
void OnCharacterEnter(Frame& frame, ItemMud& mud, Lockstep::EntityRef character, const Lockstep::Hit3D& hit);
void OnCharacterExit(Frame& frame, ItemMud& mud, Lockstep::EntityRef character, const Lockstep::Hit3D& hit);
void AddGround(GroundRules& ground, std::type_identity<ItemMud>);

// Bands speed characters up (AccelerationBands.cpp).
void OnCharacterEnter(Frame& frame, ItemAccelerationBands& band, Lockstep::EntityRef character,
                      const Lockstep::Hit3D& hit);
void OnCharacterExit(Frame& frame, ItemAccelerationBands& band, Lockstep::EntityRef character,
                     const Lockstep::Hit3D& hit);
void AddGround(GroundRules& ground, std::type_identity<ItemAccelerationBands>);

// Sand walls hold characters that stay in them (SandWalls.cpp).
void OnCharacterEnter(Frame& frame, ItemSandWall& wall, Lockstep::EntityRef character,
                      const Lockstep::Hit3D& hit);
void OnCharacterExit(Frame& frame, ItemSandWall& wall, Lockstep::EntityRef character,
                     const Lockstep::Hit3D& hit);
void AddGround(GroundRules& ground, std::type_identity<ItemSandWall>);

// Trampolines throw characters up (Trampolines.cpp).
void OnCharacterStay(Frame& frame, ItemTrampoline& item, Lockstep::EntityRef character,
                     const Lockstep::Hit3D& hit);
void OnCharacterExit(Frame& frame, ItemTrampoline& item, Lockstep::EntityRef character,
                     const Lockstep::Hit3D& hit);
void AddGround(GroundRules& ground, std::type_identity<ItemTrampoline>);

// Zones that push characters, sweep them along, or do not carry those who stand on them (Zones.cpp).
void OnCharacterStay(Frame& frame, TriggerForce& zone, Lockstep::EntityRef character,
                     const Lockstep::Hit3D& hit);
void OnCharacterStay(Frame& frame, TriggerExtraVelocity& zone, Lockstep::EntityRef character,
                     const Lockstep::Hit3D& hit);
void AddGround(GroundRules& ground, std::type_identity<TriggerNoGround>);

// --- A bounce pad remembers where it was, so that a blow counts as fast as it came (BouncePads.cpp) ---

void Init(Frame& frame, bounce& pad, Lockstep::EntityRef entity);
void Update(Frame& frame, bounce& pad, Lockstep::EntityRef entity);
// Called when all characters have moved.
void LaterUpdate(Frame& frame, bounce& pad, Lockstep::EntityRef entity);

// --- A seesaw tilts to where characters stand, and comes back to rest without them (Seesaws.cpp) ---

void Init(Frame& frame, ItemSeesaw& seesaw, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemSeesaw& seesaw, Lockstep::EntityRef entity);
void OnCharacterCollision(Frame& frame, ItemSeesaw& seesaw, Lockstep::EntityRef character,
                          const Lockstep::Hit3D& hit);

// --- A parent takes its children along, who can move by themselves as well (Parents.cpp) ---

void Init(Frame& frame, ItemParent& parent, Lockstep::EntityRef entity);
// Called when everything else has moved.
void LaterUpdate(Frame& frame, ItemParent& parent, Lockstep::EntityRef entity);
// Sets whether others can touch its children.
void SetActive(Frame& frame, ItemParent& parent, bool state);

// --- A pipe carries characters along its points, at an even speed (Pipelines.cpp) ---

void Init(Frame& frame, ItemPipeline& pipe, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemPipeline& pipe, Lockstep::EntityRef entity);
void OnCharacterEnter(Frame& frame, ItemPipeline& pipe, Lockstep::EntityRef character,
                      const Lockstep::Hit3D& hit);
// Lets characters go that are still in a pipe when it is destroyed.
void OnRemoved(Frame& frame, ItemPipeline& pipe);

}  // namespace Simulation::ItemRules
