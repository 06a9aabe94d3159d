#pragma once

#include "simulation/model/ActionScripts.schema.h"
#include "simulation/model/frame/Frame.h"

// A single step of an action script, and the entities that it changes. An entity that lacks what the step is
// about stays as it is, and so does one that is gone.
namespace Simulation::ActionRules {

// At the start of a round: finds out whom the step concerns, and switches them as they have to begin.
void Initialize(Frame& frame, ActionType& step, Lockstep::EntityRef owner);
// Does it, or begins to count down to it.
void Refresh(Frame& frame, ActionType& step);
// Destroys what it is time for.
void Update(Frame& frame, ActionType& step);

}  // namespace Simulation::ActionRules
