#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/frame/Frame.h"

// Obstacles that move or turn by a list of legs or steps, one after the other.
namespace Simulation::ItemRules {

// --- Legs: a wait, then a way that is straight, follows a curve, or is rolled along as a ball or a cube ---
//
// A cube tips over once for each metre of its way, whatever its size. `time` makes it faster: with as many
// seconds as metres it tips once a second, with twice as many twice.

void Init(Frame& frame, ItemMove& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemMove& item, Lockstep::EntityRef entity);
// Runs from the first leg on. One that was never set up by Init stays where it is.
void Reset(Frame& frame, ItemMove& item);
// Only Reset lets it go on.
void Pause(ItemMove& item);
// For another entity, with a list of its own: the same ways and times, all of them straight. Init has to
// follow.
ItemMove Copy(Frame& frame, const ItemMove& item);

// --- Steps: a turn, then a stay ---

void Init(Frame& frame, ItemMutilRotate& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemMutilRotate& item, Lockstep::EntityRef entity);
// Runs from the first step on.
void Restart(Frame& frame, ItemMutilRotate& item);
// Only Restart lets it go on.
void Pause(ItemMutilRotate& item);

}  // namespace Simulation::ItemRules
