#pragma once

#include "simulation/model/ActionScripts.schema.h"
#include "simulation/model/frame/Frame.h"

// A single step of an action script, and the entities that it changes. Nothing happens to an entity that
// lacks the part which the step changes, or that is gone.
namespace Simulation::ActionRules {

// Called at the start of a round. Finds the entities that the step changes, and sets them as they have to
// begin.
void Initialize(Frame& frame, ActionType& step, Lockstep::EntityRef owner);
// Executes the step, or begins its delay.
void Refresh(Frame& frame, ActionType& step);
// Destroys the entities whose delay is over.
void Update(Frame& frame, ActionType& step);

}  // namespace Simulation::ActionRules
