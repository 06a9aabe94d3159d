#pragma once

#include "zone/data/SkillTemplates.schema.h"
#include "zone/messages/UnitEvents.schema.h"
#include "zone/replica/Names.h"
#include "zone/replica/units/UnitPart.h"

namespace Varnis::Game3D::Slave::Layer {

// A skill of a unit, and how far it has cooled down. Times are in milliseconds.
class SkillState : public UnitPart {
public:
    // Ready to be used.
    SkillState(Ref<SkillTemplate> data, LayerUnit& owner);

    const Ref<SkillTemplate>& Data() const noexcept { return data_; }

    SkillActiveState ActiveState() const noexcept { return state_; }
    bool IsActive() const noexcept;
    // Does not cool down meanwhile.
    bool IsPauseOnDeactive() const noexcept { return state_ == SkillActiveState::DeactiveAndPause; }
    // Whether it has to cool down first, and how far it has, from 0 to 1. A skill that cools down with its
    // actions always can.
    bool IsCD() const { return !data_->IsCoolDownWithAction && percent_ < 1; }
    float CDAmount() const { return data_->IsCoolDownWithAction ? 1 : percent_; }
    std::int32_t FullCDTimeMS() const noexcept { return totalTimeMS_; }
    // Since its last use.
    std::int32_t PassTimeMS() const noexcept { return passTimeMS_; }
    // How fast its last use plays.
    float ActionSpeed() const noexcept { return actionSpeed_; }
    // The action that it plays, or has played last.
    std::int32_t CurrentActionID() const noexcept { return currentActionID_; }

    // Whether the unit can use it now.
    bool TryLaunch() const;
    // For a skill whose uses play one action after the other: which one comes next. 0 for all others.
    std::uint8_t NextAction() const;

    // ---- What the server tells

    // An action that the skill does not have raises IndexOutOfRangeException and changes nothing.
    void Launch(const UnitLaunchSkillEvent& evt);
    void ChangeAction(std::int32_t step) noexcept { currentActionID_ = step; }
    void PlayerStop() noexcept { stopTimeMS_ = passTimeMS_; }
    void SetActive(SkillActiveState state) noexcept { state_ = state; }
    void SetPassTime(std::int32_t passTimeMS);
    void TimeChange(std::int32_t passTimeMS, std::int32_t totalTimeMS);
    // These three show from the next update on.
    void ClearCD() noexcept { passTimeMS_ = totalTimeMS_; }
    void DecreaseCD(std::int32_t timeMS) noexcept;
    void DecreaseCD_Pct(float pct) noexcept;

    void Update(std::int32_t intervalMS);

private:
    std::int32_t ActionTimeMS(std::int32_t index) const;
    void UpdatePercent() noexcept;

    Ref<SkillTemplate> data_;
    std::int32_t totalTimeMS_;
    std::int32_t passTimeMS_;
    // What PassTimeMS was when the skill was stopped, or last stood ready.
    std::int32_t stopTimeMS_;
    std::int32_t currentActionID_ = 0;
    float percent_ = 1;
    float actionSpeed_ = 1;
    SkillActiveState state_ = SkillActiveState::Active;
};

}  // namespace Varnis::Game3D::Slave::Layer
