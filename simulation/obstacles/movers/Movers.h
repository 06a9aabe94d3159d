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
// Starts again from the first leg. Does nothing for a mover without Init.
void Reset(Frame& frame, ItemMove& item);
// Stops the mover until Reset is called.
void Pause(ItemMove& item);
// A copy for another entity, with a list of its own. It has the same ways and times, but moves evenly,
// without curves, and does not tip over as a cube. Init has to follow.
ItemMove Copy(Frame& frame, const ItemMove& item);

// --- Steps: a turn, then a stay ---

void Init(Frame& frame, ItemMutilRotate& item, Lockstep::EntityRef entity);
void Update(Frame& frame, ItemMutilRotate& item, Lockstep::EntityRef entity);
// Starts again from the first step.
void Restart(Frame& frame, ItemMutilRotate& item);
// Stops the rotation until Restart is called.
void Pause(ItemMutilRotate& item);

}  // namespace Simulation::ItemRules
