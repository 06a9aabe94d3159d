#include "simulation/obstacles/actions/ActionScripts.h"

#include <algorithm>

#include "simulation/model/ActionScripts.schema.io.h"
#include "simulation/obstacles/actions/ActionSteps.h"
#include "simulation/rules/utilities/CustomUtilities.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {
namespace {

using IListExtensions::SafeCount;
using Lockstep::EntityRef;
using Lockstep::Fixed;

// --- What starts a script ---

constexpr Fixed HasFired = -1;

void CoolDown(const Frame& frame, Fixed& left) {
    left = std::max(left - frame.DeltaTime(), Fixed::Zero);
}
// Starts the script, unless the cooldown from the last time is not over.
void Fire(Frame& frame, Fixed& left, Fixed cooldown, EntityRef owner) {
    if (left != 0) return;
    left = cooldown;
    frame.Signals.ActionCallback_Refresh(owner);
}

void PassTime(Frame& frame, ActionTrip_GameStart& start, EntityRef owner) {
    if (start.delay == HasFired) return;
    if (start.delay != 0) start.delay -= frame.DeltaTime();
    if (start.delay > 0) return;
    start.delay = HasFired;
    frame.Signals.ActionCallback_Refresh(owner);
}
void PassTime(Frame& frame, ActionTrip_TriggerEnter& trigger, EntityRef) {
    CoolDown(frame, trigger._cd);
}
void PassTime(Frame& frame, ActionTrip_Collider& collider, EntityRef) {
    CoolDown(frame, collider._cd);
}

// --- Which steps it runs ---

// Does nothing for a list that was never filled.
template <class T, class TCall>
void ForAll(Frame& frame, Lockstep::ListHandle<T> list, const TCall& call) {
    if (const auto items = frame.Heap().TryResolve(list)) std::for_each(items.begin(), items.end(), call);
}
template <class TCall>
void ForSteps(Frame& frame, const ActionCtrl_Normal& control, const TCall& call) {
    ForAll(frame, control.actions, call);
}
template <class TControl, class TCall>
void ForSteps(Frame& frame, const TControl& control, const TCall& call) {
    ForAll(frame, control.sequence, [&](const auto& part) { ForAll(frame, part.actions, call); });
}
template <class TPart>
void RefreshAll(Frame& frame, const TPart& part) {
    ForAll(frame, part.actions, [&](ActionType& step) { ActionRules::Refresh(frame, step); });
}

void Run(Frame& frame, ActionCtrl_Normal& control) {
    const auto steps = frame.Heap().TryResolve(control.actions);
    for (int i = SafeCount(steps) - 1; i >= 0; --i) ActionRules::Refresh(frame, steps[i]);
}
void Run(Frame& frame, ActionCtrl_TimeDelay& control) {
    control.index = 0;
    ForAll(frame, control.sequence, [](TimeDelayOne& part) { part._time = 0; });
    control.isAwake = true;
}
void Run(Frame& frame, ActionCtrl_Random& control) {
    const auto choices = frame.Heap().TryResolve(control.sequence);
    const auto picks = CustomUtilities::GetNoRepeatRandomInList(frame, control.number, SafeCount(choices));
    ForAll(frame, picks, [&](std::int32_t pick) { RefreshAll(frame, choices[pick]); });
    frame.Heap().Free(picks);
}

// At most one part of a timeline runs in a tick.
void Advance(Frame& frame, ActionCtrl_TimeDelay& control) {
    const auto parts = frame.Heap().TryResolve(control.sequence);
    if (SafeCount(parts) == 0) control.isAwake = false;
    if (!control.isAwake) return;
    TimeDelayOne& part = parts[control.index];
    part._time += frame.DeltaTime();
    if (part._time < part.time) return;
    RefreshAll(frame, part);
    part._time = 0;
    const bool isLast = control.index + 1 >= parts.Count();
    control.index = isLast ? 0 : control.index + 1;
    if (isLast) control.isAwake = control.loop;
}
template <class TControl>
void Advance(Frame&, const TControl&) {}

}  // namespace

void ActionRules::Initialize(Frame& frame, ActionComponent& script, EntityRef owner) {
    const auto steps = frame.Heap().TryResolve(script.actions);
    for (int i = SafeCount(steps) - 1; i >= 0; --i) Initialize(frame, steps[i], owner);
}

void ActionRules::Initialize(Frame& frame, ActionCtrlComponent& script, EntityRef owner) {
    script.entity = owner;
    VisitFields(script.type, [&](const char*, auto& control) {
        ForSteps(frame, control, [&](ActionType& step) { Initialize(frame, step, owner); });
    });
}

void ActionRules::Refresh(Frame& frame, ActionCtrlComponent& script) {
    VisitFields(script.type, [&](const char*, auto& control) { Run(frame, control); });
}

void ActionRules::Update(Frame& frame, ActionCtrlComponent& script, EntityRef owner) {
    VisitFields(script.tripType, [&](const char*, auto& start) { PassTime(frame, start, owner); });
    VisitFields(script.type, [&](const char*, auto& control) {
        Advance(frame, control);
        ForSteps(frame, control, [&](ActionType& step) { Update(frame, step); });
    });
}

void ActionRules::OnTrigger(Frame& frame, ActionCtrlComponent& script, EntityRef owner, EntityRef other,
                            ActionTrip_TriggerType contact) {
    ActionTrip_TriggerEnter* const trigger = script.tripType.TryGet<ActionTrip_TriggerEnter>();
    if (!trigger || trigger->type != contact) return;
    if (trigger->otherEntity && trigger->otherEntity != other) return;
    Fire(frame, trigger->_cd, trigger->cd, owner);
}

void ActionRules::OnColliderEnter(Frame& frame, ActionCtrlComponent& script, EntityRef owner) {
    if (ActionTrip_Collider* const collider = script.tripType.TryGet<ActionTrip_Collider>())
        Fire(frame, collider->_cd, collider->cd, owner);
}

}  // namespace Simulation
