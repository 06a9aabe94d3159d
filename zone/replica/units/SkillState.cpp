/*
 * Ties a skill's cooldown to its unit, whose HP, MP and cast rate decide whether the skill can be
 * used and how fast it cools down.
 */
#include "zone/replica/units/SkillState.h"

#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

bool SkillState::IsActive() const noexcept {
    return state_ == SkillActiveState::Active || state_ == SkillActiveState::ActiveAndHide;
}

bool SkillState::TryLaunch() const {
    return IsActive() && IsPaidBy(Owner().HP(), Owner().MP()) && !IsCD();
}

void SkillState::Launch(const UnitLaunchSkillEvent& evt) {
    SkillClock::Launch(evt.action_index,
                       evt.IsChangeTotalCDTime() ? std::optional(evt.TotalCDTimeMS) : std::nullopt);
    // Goes back to 1 without a speed-up, or the rate of an earlier launch would linger.
    actionSpeed_ = evt.IsActionSpeedUP() ? evt.fast_action_rate : 1;
}

void SkillState::Update(std::int32_t intervalMS) {
    if (!IsPauseOnDeactive()) SkillClock::Update(intervalMS, Owner().FastCastRate());
}

}  // namespace Varnis::Game3D::Slave::Layer
