/*
 * Builds unit events and prepares them for the wire. An effect or attack from the templates is
 * represented by its mSN: BeforeWrite stores that number, and EndRead uses it to look the object
 * up in the TemplateManager. Bit masks tell which optional parts an event has, so constructors and
 * setters update them together with the fields. BeforeWrite of a skill launch also compares its
 * action times with those of the template.
 */
#include <algorithm>
#include <numeric>
#include <utility>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/util/Format.h"
#include "zone/data/Launches.schema.h"
#include "zone/data/SkillTemplates.schema.h"
#include "zone/data/root/TemplateManager.h"
#include "zone/messages/UnitEvents.schema.h"

namespace Orbel::Data::Message {

using Misc::AttackProp;
using Misc::LaunchEffect;
using Template::TemplateManager;

namespace {

// The action times of the template. An event has the same unless something has changed them.
std::vector<std::int32_t> ActionTimes(const Template::SkillTemplate& skill, std::uint8_t actionIndex) {
    // The index is not checked here, so it must lie within ActionQueue. With actions of 300 and
    // 500 ms, index 1 gives {500}.
    if (skill.IsSingleAction) return {(*skill.ActionQueue)[actionIndex]->TotalTimeMS()};
    return skill.ActionQueueTimeArray();
}

}  // namespace

// The index is kept only for a single-action skill and is 0 otherwise, as io sends it only for the
// former. Bit 3 is not set here, since BeforeWrite decides it from the final action times.
UnitLaunchSkillEvent::UnitLaunchSkillEvent(std::uint32_t unit_id, const Template::SkillTemplate& sk,
                                           std::uint8_t actionIndex, std::int32_t totalCDTimeMS,
                                           bool isAutoFaceToTarget,
                                           const std::optional<Geometry::Vector3>& spellTargetPos, float far,
                                           std::uint32_t targetObjectID)
    : skill_id(sk.ID),
      action_index(sk.IsSingleAction ? actionIndex : 0),
      TotalCDTimeMS(totalCDTimeMS),
      fast_action_rate(far),
      target_object_id(targetObjectID) {
    object_id = unit_id;
    if (spellTargetPos) spell_target_pos.emplace(*spellTargetPos);
    const std::vector<std::int32_t> times = ActionTimes(sk, actionIndex);
    action_time_array = MakeRef<Varnis::Array<std::int32_t>>(static_cast<std::int32_t>(times.size()));
    std::ranges::copy(times, action_time_array->begin());
    bitMask.Set(0, sk.IsSingleAction);
    bitMask.Set(2, far != 1);
    // Bits 2 and 7 mark values that differ from the usual ones. With a CoolDownMS of 5000, a total
    // of 4000 sets bit 7 and a total of 5000 leaves it clear.
    bitMask.Set(4, isAutoFaceToTarget);
    // A position with NaN counts as no target, although it is still stored in spell_target_pos.
    bitMask.Set(5, spellTargetPos && !spellTargetPos->IsNaN());
    bitMask.Set(6, targetObjectID != 0);
    bitMask.Set(7, totalCDTimeMS != sk.CoolDownMS);
}

// The times add up, so {300, 500} gives 800. Without an array the total is 0.
std::int32_t UnitLaunchSkillEvent::TotalActionTimeMS() const {
    return action_time_array != nullptr
               ? std::accumulate(action_time_array->begin(), action_time_array->end(), 0)
               : 0;
}

// Must run after the last change to the times and before io, which writes the mask ahead of them.
// If the template has {300, 500}, an event with the same times leaves bit 3 clear, and {300, 400}
// sets it.
void UnitLaunchSkillEvent::BeforeWrite(TemplateManager& templates) {
    const bool hasTimes = action_time_array != nullptr && action_time_array->Count() > 0;
    const auto skill = hasTimes ? templates.GetSkill(skill_id) : nullptr;
    // The times of an unknown skill are always written.
    const bool isKnown =
        skill != nullptr && (!skill->IsSingleAction || action_index < skill->ActionQueue->Count());
    // ActionTimes dereferences the skill and trusts the index, so it may run only when isKnown
    // holds.
    bitMask.Set(3, hasTimes && !(isKnown &&
                                 std::ranges::equal(*action_time_array, ActionTimes(*skill, action_index))));
}

std::string UnitLaunchSkillEvent::ToString() const {
    return Varnis::Format("LaunchSkill: {0}@{1}", skill_id, action_index);
}

void UnitEffectEvent::BeforeWrite(TemplateManager&) {
    if (effect != nullptr) effect_sn = effect->mSN;
}
void UnitEffectEvent::EndRead(TemplateManager& templates) {
    effect = templates.GetSnData<LaunchEffect>(effect_sn);
}

void UnitHitEvent::SetAttacker(std::uint32_t id, Ref<Object> attacker) {
    AttackerID = id;
    Attacker = std::move(attacker);
}
// Keeps bit 3 in step with the effect; null clears it. Assigning the field directly would leave
// the flag stale.
void UnitHitEvent::SetEffect(Ref<LaunchEffect> value) {
    biteffect = std::move(value);
    bitMask.Set(3, biteffect != nullptr);
}
// Works like SetEffect, with bit 6.
void UnitHitEvent::SetSourceAttack(Ref<AttackProp> value) {
    sourceAttack = std::move(value);
    bitMask.Set(6, sourceAttack != nullptr);
}
void UnitHitEvent::BeforeWrite(TemplateManager&) {
    if (biteffect != nullptr) biteffect_sn = biteffect->mSN;
    if (sourceAttack != nullptr) sourceAttack_sn = sourceAttack->mSN;
}
void UnitHitEvent::EndRead(TemplateManager& templates) {
    // Without its flag an object is not looked up, and its field stays as it was.
    if (HasEffect()) biteffect = templates.GetSnData<LaunchEffect>(biteffect_sn);
    if (HasSourceAttack()) sourceAttack = templates.GetSnData<AttackProp>(sourceAttack_sn);
}

// A time of 0 leaves its bit clear. In the body, source names the parameter, which has already
// been moved from, and not the field.
UnitDamageEvent::UnitDamageEvent(std::uint32_t unit_id, std::int32_t damageTimeMS, std::int32_t moveTimeMS,
                                 bool hasFly, bool knockDown, Ref<AttackProp> source)
    : source(std::move(source)), DamageTimeMS(damageTimeMS), MoveTimeMS(moveTimeMS) {
    object_id = unit_id;
    mask.Set(0, damageTimeMS != 0);
    mask.Set(1, hasFly);
    mask.Set(3, knockDown);
    mask.Set(5, moveTimeMS != 0);
}
Text UnitDamageEvent::DamageActionName() const {
    return source != nullptr ? source->DamageActionName : Text();
}
void UnitDamageEvent::BeforeWrite(TemplateManager&) {
    if (source != nullptr) source_sn = source->mSN;
}
void UnitDamageEvent::EndRead(TemplateManager& templates) {
    // The number 0 stands for no source, so no lookup is made for it.
    if (source_sn != 0) source = templates.GetSnData<AttackProp>(source_sn);
}

// A level of 0 leaves its bit clear: overlayLevel has bit 1, buffLevel bit 2.
UnitLaunchBuffEvent::UnitLaunchBuffEvent(std::uint32_t unit_id, std::int32_t buffID, std::uint32_t senderID,
                                         std::int32_t timeMS, bool equip, std::int32_t buffLevel,
                                         std::uint8_t overlayLevel, std::int32_t passTimeMS)
    : buffTemplateID(buffID),
      buffTimeMS(timeMS),
      buffLevel(buffLevel),
      passTimeMS(passTimeMS),
      overlayLevel(overlayLevel),
      senderID(senderID) {
    object_id = unit_id;
    bitMask.Set(0, equip);
    bitMask.Set(1, overlayLevel != 0);
    bitMask.Set(2, buffLevel != 0);
}

// Takes over the enabled state of each timeline and tells whether anything differs from the last
// call. A new length alone counts as a change: going from {true, false} to {true, false, false}
// returns true.
bool UnitSyncMultiTimeLine::Update(const std::vector<Ref<Varnis::MultiTimeLine>>& tlines) {
    const auto count = static_cast<int>(tlines.size());
    if (timelines == nullptr) timelines = MakeRef<ArrayList<bool>>(count);
    bool hasChanged = timelines->Count() != count;
    while (timelines->Count() > count) timelines->RemoveAt(timelines->Count() - 1);
    while (timelines->Count() < count) timelines->Add(false);
    for (int i = 0; i < count; ++i) {
        // A reference into the list, so the assignment below stores the state. The comparison must
        // come before it, or no change would be seen.
        bool& isEnabled = (*timelines)[i];
        hasChanged |= isEnabled != tlines[i]->Enable();
        isEnabled = tlines[i]->Enable();
    }
    return hasChanged;
}

}  // namespace Orbel::Data::Message
