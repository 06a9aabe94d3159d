#include "simulation/obstacles/actions/ActionSystem.h"

#include "simulation/obstacles/actions/ActionScripts.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;

// False between two rounds: the scripts of the last round are still there, and those of the next one are not
// set up yet. Before the first round, scripts run already.
bool IsAwake(const Frame& frame) {
    return !frame.IsBetweenRounds() || (frame.RuntimeConfig().RoundCount == 0 && !frame.IsRoundOver());
}

void OnTrigger(Frame& frame, EntityRef owner, EntityRef other, ActionTrip_TriggerType contact) {
    if (auto* const script = frame.TryGet<ActionCtrlComponent>(owner))
        ActionRules::OnTrigger(frame, *script, owner, other, contact);
}

// An error in one script is logged, and all others still get their turn.
template <class TScript, class TCall>
void ForScripts(Frame& frame, const TCall& call) {
    for (const auto [entity, script] : frame.Walk<TScript>())
        frame.Guard([&, entity = entity, script = script] { call(*script, entity); });
}

}  // namespace

void ActionSystem::OnInit(Lockstep::FrameBase& base) {
    Frame& frame = static_cast<Frame&>(base);
    const auto initialize = [&](auto& script, EntityRef entity) {
        ActionRules::Initialize(frame, script, entity);
    };
    ForScripts<ActionComponent>(frame, initialize);
    ForScripts<ActionCtrlComponent>(frame, initialize);
}

void ActionSystem::Update(Lockstep::FrameBase& base) {
    Frame& frame = static_cast<Frame&>(base);
    if (!IsAwake(frame)) return;
    ForScripts<ActionCtrlComponent>(frame, [&](ActionCtrlComponent& script, EntityRef entity) {
        ActionRules::Update(frame, script, entity);
    });
}

void ActionSystem::ActionCallback_Refresh(Frame& frame, EntityRef entity) {
    if (auto* const script = frame.TryGet<ActionCtrlComponent>(entity)) ActionRules::Refresh(frame, *script);
}

void ActionSystem::CharacterTriggerEnterCallback(Frame& frame, EntityRef character, Lockstep::Hit3D hit) {
    OnTrigger(frame, hit.Entity, character, ActionTrip_TriggerType::Enter);
}
void ActionSystem::CharacterTriggerCallback(Frame& frame, EntityRef character, Lockstep::Hit3D hit) {
    OnTrigger(frame, hit.Entity, character, ActionTrip_TriggerType::Stay);
}
void ActionSystem::OnTriggerEnter3D(Lockstep::FrameBase& frame, Lockstep::Trigger3D trigger) {
    OnTrigger(static_cast<Frame&>(frame), trigger.Trigger, trigger.Entity, ActionTrip_TriggerType::Enter);
}
void ActionSystem::OnTrigger3D(Lockstep::FrameBase& frame, Lockstep::Trigger3D trigger) {
    OnTrigger(static_cast<Frame&>(frame), trigger.Trigger, trigger.Entity, ActionTrip_TriggerType::Stay);
}

// A collision is reported for both entities, so each of them is `Other` once.
void ActionSystem::OnCollisionEnter3D(Lockstep::FrameBase& base, Lockstep::Collision3D collision) {
    Frame& frame = static_cast<Frame&>(base);
    if (auto* const script = frame.TryGet<ActionCtrlComponent>(collision.Other))
        ActionRules::OnColliderEnter(frame, *script, collision.Other);
}

}  // namespace Simulation
