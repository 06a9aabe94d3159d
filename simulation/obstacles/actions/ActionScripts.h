#pragma once

#include "simulation/model/ActionScripts.schema.h"
#include "simulation/model/frame/Frame.h"

// Action scripts: what starts them, and which of their steps they run then. A script that is started raises
// ActionCallback_Refresh for its entity, and ActionSystem refreshes it.
namespace Simulation::ActionRules {

// Called at the start of a round.
void Initialize(Frame& frame, ActionComponent& script, Lockstep::EntityRef owner);
void Initialize(Frame& frame, ActionCtrlComponent& script, Lockstep::EntityRef owner);

// Runs the steps whose turn it is, or begins a timeline.
void Refresh(Frame& frame, ActionCtrlComponent& script);
// Advances all times of the script: until it starts, on its timeline, and of steps that wait.
void Update(Frame& frame, ActionCtrlComponent& script, Lockstep::EntityRef owner);

// Something has come into the trigger of the script's entity, or is in it.
void OnTrigger(Frame& frame, ActionCtrlComponent& script, Lockstep::EntityRef owner,
               Lockstep::EntityRef other, ActionTrip_TriggerType contact);
// Something has run into the script's entity.
void OnColliderEnter(Frame& frame, ActionCtrlComponent& script, Lockstep::EntityRef owner);

}  // namespace Simulation::ActionRules
