/*
 * Keeps a unit's skills, their cooldowns and the skill being played in line with incoming
 * messages. PutSkill holds skills_ to one state per skill ID, and a baseSkillID_ of 0 stands for
 * no base skill. DoLaunchSkill starts the cooldown and replaces skillAction_, which
 * updateSkillAction then drives until it is done, stopped or replaced. lastLaunchSkill_ is a
 * reference of its own, so action changes still reach a skill that has left the list.
 */
#include <algorithm>
#include <string>
#include <utility>

#include "framework/core/collections/ArrayList.h"
#include "zone/data/Launches.schema.h"
#include "zone/data/root/TemplateManager.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

// ---- The skills of the unit

Ref<SkillState> LayerUnit::GetSkillState(std::int32_t skillID) const {
    const auto found =
        std::ranges::find_if(skills_, [=](const auto& skill) { return skill->Data()->ID == skillID; });
    return found != skills_.end() ? *found : nullptr;
}

Ref<SkillState> LayerUnit::GetSkillStateByIndex(std::int32_t skillIndex) const {
    const bool isThere = skillIndex >= 0 && skillIndex < std::ssize(skills_);
    return isThere ? skills_[static_cast<std::size_t>(skillIndex)] : nullptr;
}

bool LayerUnit::TakeSkill(std::int32_t skillID) {
    const Ref<SkillState> skill = GetSkillState(skillID);
    if (!skill) return false;
    // Others may still hold the state, so it has to secure its owner before the unit lets go of
    // it.
    skill->KeepOwner();
    std::erase(skills_, skill);
    return true;
}

// A replaced skill moves to the back: putting A again into A, B, C gives B, C, A, which changes
// the results of GetSkillStateByIndex. The returned reference points into skills_ and is valid
// only until the list changes, so copy it to keep it.
const Ref<SkillState>& LayerUnit::PutSkill(const Ref<SkillTemplate>& skill) {
    auto state = MakeRef<SkillState>(skill, *this);
    TakeSkill(skill->ID);
    return skills_.emplace_back(std::move(state));
}

void LayerUnit::ClearSkills() {
    for (const auto& skill : skills_) skill->KeepOwner();
    skills_.clear();
}

// Without the ability the present skills stay as they are. Launch entries whose template is not
// found are left out.
void LayerUnit::ResetSkills() {
    const auto ability = GetAbility<UnitSkillAbility>();
    if (!ability) return;
    ArrayList<Ref<SkillTemplate>> skills;
    for (const auto& launch : *ability->Skills)
        if (auto skill = Templates().GetSkill(launch->SkillID)) skills.Add(std::move(skill));
    InitSkills(ability->BaseSkillID ? Templates().GetSkill(ability->BaseSkillID->SkillID) : nullptr, skills);
}

void LayerUnit::InitSkills(const Ref<SkillTemplate>& baseSkill, const ArrayList<Ref<SkillTemplate>>& skills) {
    ClearSkills();
    baseSkillID_ = baseSkill ? baseSkill->ID : 0;
    if (baseSkill) PutSkill(baseSkill);
    // The base skill is already at index 0, and putting it again would move it to the back. Base 7
    // with the list 3, 7, 5 gives 7, 3, 5.
    for (const auto& skill : skills)
        if (skill->ID != baseSkillID_) PutSkill(skill);
    OnSkillChanged(*this);
}

void LayerUnit::DoSkillChanged(const Ref<PlayerSkillChangedEvent>& e) {
    InitSkills(e->baseSkill, *e->skills);
}

void LayerUnit::DoSkillAdded(const Ref<PlayerSkillAddedEvent>& e) {
    PutSkill(e->Skill);
    if (e->IsDefault) baseSkillID_ = e->Skill->ID;
    OnSkillChanged(*this);
}

void LayerUnit::DoSkillRemoved(const Ref<PlayerSkillRemovedEvent>& e) {
    if (!TakeSkill(e->SkillID)) return;
    if (baseSkillID_ == e->SkillID) baseSkillID_ = 0;
    OnSkillChanged(*this);
}

void LayerUnit::DoPlayerSkillActiveChangedEvent(const Ref<PlayerSkillActiveChangedEvent>& e) {
    // If the list has several states for one skill, the first one counts.
    for (int i = e->Skills->Count(); --i >= 0;) {
        const PlayerSkillActiveChangedEvent_State& change = (*e->Skills)[i];
        if (const auto skill = GetSkillState(change.SkillTemplateID)) skill->SetActive(change.ST);
    }
    OnSkillChanged(*this);
}

// ---- Cooldown

void LayerUnit::SyncSkillStatus(const Ref<ArrayND<ClientStruct_UnitSkillStatus, 1>>& skills) {
    if (!skills) return;
    for (const auto& status : *skills)
        if (const auto skill = GetSkillState(status.SkillTemplateID)) skill->SetPassTime(status.PassTime);
}

void LayerUnit::DoSkillCDChanged(const Ref<PlayerCDEvent>& e) {
    for (const auto& skill : skills_) {
        if (!e->is_all() && skill->Data()->ID != e->skill_template_id) continue;
        // Only one change is applied per skill: clearing goes before a decrease in time, and that
        // before a percentage.
        if (e->is_clear()) {
            skill->ClearCD();
        } else if (e->is_decrease_time()) {
            skill->DecreaseCD(e->decrease_timeMS);
        } else if (e->is_decrease_pct()) {
            skill->DecreaseCD_Pct(e->decrease_pct);
        }
    }
}

void LayerUnit::DoPlayerSkillTimeChangedEvent(const Ref<PlayerSkillTimeChangedEvent>& e) {
    if (const auto skill = GetSkillState(e->SkillTemplateID))
        skill->TimeChange(e->SkillPassTimeMS, e->SkillTotalTimeMS);
}

// ---- Playing a skill

void LayerUnit::DoUnitChantSkillEvent(const Ref<UnitChantSkillEvent>& e) {
    // The chant is recorded even if the unit does not hold the skill; only the listeners depend on
    // that.
    chanting_.emplace(Templates().GetSkill(e->skill_id), e->chant_ms);
    if (const auto skill = GetSkillState(e->skill_id)) OnChantSkill(*this, skill, e);
}

void LayerUnit::DoLaunchSkill(const Ref<UnitLaunchSkillEvent>& me) {
    Ref<SkillState> skill = GetSkillState(me->skill_id);
    // A skill can be launched before it was added. It then joins the list here, without a call of
    // OnSkillChanged.
    if (!skill) {
        const auto data = Templates().GetSkill(me->skill_id);
        if (!data) throw Exception("Can Not Found Skill : " + std::to_string(me->skill_id));
        skill = PutSkill(data);
    }
    skill->Launch(*me);
    lastLaunchSkill_ = skill;
    // The old action gets its onStop before the main state changes and before the new action
    // exists.
    clearSkillAction();
    PreSetCurrentMainState(UnitActionStatus::Skill, me);
    // A listener may have disposed of the zone.
    if (IsDisposed()) return;
    const Ref<UnitSkillAction> action = CreateSkillAction(skill);
    // Comes before the assignment, so that an action whose launch raises an exception never
    // becomes skillAction_.
    action->onLaunch(me);
    skillAction_ = action;
    OnLaunchSkill(*this, skill, me);
    invokeSkillActionStart(*action);
}

Ref<UnitSkillAction> LayerUnit::CreateSkillAction(const Ref<SkillState>& skill) {
    return MakeRef<UnitSkillAction>(skill);
}

void LayerUnit::DoChangeAction(const Ref<UnitSkillActionChangeEvent>& e) {
    // Local references keep the skill and the action alive even if a listener replaces the fields
    // meanwhile.
    const Ref<SkillState> skill = lastLaunchSkill_;
    if (skill) skill->ChangeAction(e->ActionIndex);
    if (const Ref<UnitSkillAction> action = skillAction_)
        action->onUnitSkillActionChangeEvent(e->ActionIndex);
    if (skill) OnSkillActionChanged(*this, skill, e->ActionIndex);
}

void LayerUnit::updateSkillAction(std::int32_t intervalMS) {
    // The effects of the action may end it, and the unit as well.
    const Ref<UnitSkillAction> action = skillAction_;
    if (!action) return;
    action->onUpdate(intervalMS);
    // The comparison spares a successor: if action A launches B during its update, skillAction_ is
    // already B and must go on.
    if (action->IsDone() && action == skillAction_) clearSkillAction();
}

void LayerUnit::clearSkillAction() {
    // The field is emptied before onStop, so a nested call finds null and does not stop the same
    // action twice.
    if (const Ref<UnitSkillAction> action = std::exchange(skillAction_, nullptr)) action->onStop();
}

// The chant and the action end whichever skill the event names, even one that the unit does not
// hold.
void LayerUnit::DoPlayerSkillStopEvent(const Ref<PlayerSkillStopEvent>& e) {
    if (const auto skill = GetSkillState(e->SkillID)) skill->PlayerStop();
    chanting_.reset();
    clearSkillAction();
}

float LayerUnit::GetSkillAttackRange(const SkillTemplate& skill) const {
    return BodyBlockSize() + skill.AttackRange();
}

}  // namespace Varnis::Game3D::Slave::Layer
