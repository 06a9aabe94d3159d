#include "simulation/obstacles/actions/ActionSteps.h"

#include "simulation/model/ActionScripts.schema.io.h"
#include "simulation/model/MatchFlow.schema.h"
#include "simulation/obstacles/ItemRules.h"
#include "simulation/obstacles/movers/Movers.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;

constexpr int GroupCapacity = 8;

template <class TCall>
void ForTargets(Frame& frame, const EntityData& targets, const TCall& call) {
    const auto group = frame.Heap().TryResolve(targets.entitys);
    if (!group) return call(targets.entity);
    for (const EntityRef target : group) call(target);
}

void Enable(Lockstep::Collider3D* collider, ActionBool enable) {
    if (collider && enable != ActionBool::None) collider->IsDisabled = enable != ActionBool::True;
}
void Enable(Lockstep::Body3D* body, ActionBool enable) {
    if (body && enable != ActionBool::None) body->IsActive = enable == ActionBool::True;
}

void Begin(Frame& frame, const Action_Physic_Collider& step, EntityRef target) {
    Enable(frame.TryGet<Lockstep::Collider3D>(target), step.startEnable);
}
void Begin(Frame& frame, const Action_Physic_Body& step, EntityRef target) {
    Enable(frame.TryGet<Lockstep::Body3D>(target), step.startEnable);
}
template <class TStep>
void Begin(Frame&, const TStep&, EntityRef) {}

void Apply(Frame&, const Action_None&, EntityRef) {}
void Apply(Frame& frame, const Action_Move& step, EntityRef target) {
    ItemMove* const mover = frame.TryGet<ItemMove>(target);
    if (!mover) return;
    if (step.isEnable == ActionBool::False) ItemRules::Pause(*mover);
    if (step.isEnable == ActionBool::True) ItemRules::Reset(frame, *mover);
}
void Apply(Frame& frame, const Action_Rotate& step, EntityRef target) {
    ItemMutilRotate* const rotator = frame.TryGet<ItemMutilRotate>(target);
    if (!rotator) return;
    if (step.isEnable == ActionBool::False) ItemRules::Pause(*rotator);
    if (step.isEnable == ActionBool::True) ItemRules::Restart(frame, *rotator);
}
void Apply(Frame& frame, const Action_Physic_Collider& step, EntityRef target) {
    Lockstep::Collider3D* const collider = frame.TryGet<Lockstep::Collider3D>(target);
    Enable(collider, step.startEnable);
    Enable(collider, step.isEnable);
    if (collider && step.isTrigger != ActionBool::None)
        collider->IsTrigger = step.isTrigger == ActionBool::True;
}
void Apply(Frame& frame, const Action_Physic_Body& step, EntityRef target) {
    Lockstep::Body3D* const body = frame.TryGet<Lockstep::Body3D>(target);
    if (body && step.isKinematic != ActionBool::None)
        body->IsKinematic = step.isKinematic == ActionBool::True;
    Enable(body, step.isEnable);
}
void Apply(Frame&, Action_Destroy& step, EntityRef) {
    step._delay = step.delay;
}
void Apply(Frame& frame, const Action_Bounce& step, EntityRef target) {
    if (step.isEnable == ActionBool::False) frame.Remove<bounce>(target);
}

}  // namespace

void ActionRules::Initialize(Frame& frame, ActionType& step, EntityRef owner) {
    if (step.Field() == 0) ItemRules::LogFault(frame, owner, "a script with an empty step");
    VisitFields(step, [&](const char*, auto& action) {
        EntityData& targets = action.entityData;
        targets.ctrlEntity = owner;
        if (!targets.entity) targets.entity = owner;
        if (const EntityGroup* const group = frame.TryGet<EntityGroup>(targets.entity)) {
            const auto entities = IListExtensions::Renew(frame, targets.entitys, GroupCapacity);
            if (const auto members = frame.Heap().TryResolve(group->entityList)) entities.CopyFrom(members);
        }
        ForTargets(frame, targets, [&](EntityRef target) { Begin(frame, action, target); });
    });
}

void ActionRules::Refresh(Frame& frame, ActionType& step) {
    VisitFields(step, [&](const char*, auto& action) {
        // An error in the data of one target is logged, and disturbs neither the other targets nor the
        // caller.
        ForTargets(frame, action.entityData,
                   [&](EntityRef target) { frame.Guard([&] { Apply(frame, action, target); }); });
    });
}

void ActionRules::Update(Frame& frame, ActionType& step) {
    Action_Destroy* const destroy = step.TryGet<Action_Destroy>();
    if (!destroy || destroy->_delay == 0) return;
    destroy->_delay -= frame.DeltaTime();
    if (destroy->_delay > 0) return;
    destroy->_delay = 0;
    ForTargets(frame, destroy->entityData, [&](EntityRef target) { ItemRules::ItemDestroy(frame, target); });
    if (const auto group = frame.Heap().TryResolve(destroy->entityData.entitys)) group.Clear();
}

}  // namespace Simulation
