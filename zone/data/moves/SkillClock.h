#pragma once

#include <cstdint>
#include <optional>

#include "zone/data/SkillTemplates.schema.h"

namespace Orbel::Data::Helper {

// How far a skill of a unit has cooled down, and which of its actions comes next. A client and its host both
// count by it, so that they agree on when a player may strike again. Times are in milliseconds.
class SkillClock {
public:
    // The skill is ready to be used.
    explicit SkillClock(Ref<Template::SkillTemplate> data);

    const Ref<Template::SkillTemplate>& Data() const noexcept { return data_; }

    // Whether the skill has to cool down before its next use, the time that this still takes, and the share
    // of it that has passed, 0..1. A skill with IsCoolDownWithAction can always be used.
    bool IsCD() const noexcept { return LeftCDTimeMS() > 0; }
    std::int32_t LeftCDTimeMS() const noexcept;
    float CDAmount() const noexcept;
    // The cooldown of the last use, and how much of it has passed.
    std::int32_t FullCDTimeMS() const noexcept { return totalTimeMS_; }
    std::int32_t PassTimeMS() const noexcept { return passTimeMS_; }
    // The last value of PassTimeMS at which the skill was stopped or was ready.
    std::int32_t StopTimeMS() const noexcept { return stopTimeMS_; }
    // The cooldown that the template gives the current action.
    std::int32_t ToFullTimeCD() const { return FullTimeCD(currentActionID_); }

    // Whether a unit with these points can pay for the skill.
    bool IsPaidBy(std::int32_t hp, std::int32_t mp) const noexcept {
        return hp >= data_->CostHP && mp >= data_->CostMP;
    }

    // The index of the action that is being played, or was played last.
    std::int32_t CurrentActionID() const noexcept { return currentActionID_; }
    // The index of the action for the next use, if each use plays a single action (IsSingleAction). Otherwise
    // 0.
    std::uint8_t NextAction() const;

    // Begins a use of the skill, and its cooldown. `totalTimeMS` replaces the cooldown of the template. If
    // the cooldown depends on the action, an index without an action raises IndexOutOfRangeException and
    // changes nothing.
    void Launch(std::int32_t action, std::optional<std::int32_t> totalTimeMS = {});
    void ChangeAction(std::int32_t action) noexcept { currentActionID_ = action; }
    void PlayerStop() noexcept { stopTimeMS_ = passTimeMS_; }
    void SetPassTime(std::int32_t passTimeMS) noexcept { TimeChange(passTimeMS, totalTimeMS_); }
    void TimeChange(std::int32_t passTimeMS, std::int32_t totalTimeMS) noexcept;
    void ClearCD() noexcept { passTimeMS_ = totalTimeMS_; }
    void DecreaseCD(std::int32_t timeMS) noexcept;
    // `pct` is a share of the full cooldown, 0..1.
    void DecreaseCD_Pct(float pct) noexcept;

    // `fastCastRate` is the casting speed of the unit; 1 is the normal one.
    void Update(std::int32_t intervalMS, float fastCastRate) noexcept;

private:
    std::int32_t ActionTimeMS(std::int32_t index) const;
    std::int32_t FullTimeCD(std::int32_t action) const;

    Ref<Template::SkillTemplate> data_;
    std::int32_t totalTimeMS_;
    std::int32_t passTimeMS_;
    std::int32_t stopTimeMS_;
    std::int32_t currentActionID_ = 0;
};

}  // namespace Orbel::Data::Helper
