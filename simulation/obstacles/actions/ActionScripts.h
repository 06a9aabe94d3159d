#pragma once

#include "simulation/model/ActionScripts.schema.h"
#include "simulation/model/frame/Frame.h"

// Action scripts: what starts them, and which of their steps they run then. A script that is started raises
// ActionCallback_Refresh for its entity, and ActionSystem refreshes it.
namespace Simulation::ActionRules {

// At the start of a round.
void Initialize(Frame& frame, ActionComponent& script, Lockstep::EntityRef owner);
void Initialize(Frame& frame, ActionCtrlComponent& script, Lockstep::EntityRef owner);

// Runs the steps whose turn it is, or begins a timeline.
void Refresh(Frame& frame, ActionCtrlComponent& script);
// Passes the time: of what starts it, of a timeline, and of steps that wait.
void Update(Frame& frame, ActionCtrlComponent& script, Lockstep::EntityRef owner);

// Somebody came into the trigger of the script's entity, or is in it.
void OnTrigger(Frame& frame, ActionCtrlComponent& script, Lockstep::EntityRef owner,
               Lockstep::EntityRef other, ActionTrip_TriggerType contact);
// Somebody ran into the script's entity.
void OnColliderEnter(Frame& frame, ActionCtrlComponent& script, Lockstep::EntityRef owner);

}  // namespace Simulation::ActionRules
