#pragma once

#include <cstdint>
#include <optional>

#include "zone/data/SkillTemplates.schema.h"

namespace Orbel::Data::Helper {

// How far a skill of a unit has cooled down, and which of its actions comes next. A client and its host both
// count by it, so that they agree on when a player may strike again. Times are in milliseconds.
class SkillClock {
public:
    // Ready to be used.
    explicit SkillClock(Ref<Template::SkillTemplate> data);

    const Ref<Template::SkillTemplate>& Data() const noexcept { return data_; }

    // Whether it has to cool down first, how long that takes, and how far it has come, from 0 to 1. A skill
    // that cools down with its actions always can be used.
    bool IsCD() const noexcept { return LeftCDTimeMS() > 0; }
    std::int32_t LeftCDTimeMS() const noexcept;
    float CDAmount() const noexcept;
    // Of its last use.
    std::int32_t FullCDTimeMS() const noexcept { return totalTimeMS_; }
    std::int32_t PassTimeMS() const noexcept { return passTimeMS_; }

    // Whether somebody with these points can use it.
    bool IsPaidBy(std::int32_t hp, std::int32_t mp) const noexcept {
        return hp >= data_->CostHP && mp >= data_->CostMP;
    }

    // The action that it plays, or has played last.
    std::int32_t CurrentActionID() const noexcept { return currentActionID_; }
    // For a skill whose uses play one action after the other: which one comes next. 0 for all others.
    std::uint8_t NextAction() const;

    // It is used, and cools down for as long as its template says, unless it is told another time. An action
    // that the skill does not have raises IndexOutOfRangeException and changes nothing.
    void Launch(std::int32_t action, std::optional<std::int32_t> totalTimeMS = {});
    void ChangeAction(std::int32_t action) noexcept { currentActionID_ = action; }
    void PlayerStop() noexcept { stopTimeMS_ = passTimeMS_; }
    void SetPassTime(std::int32_t passTimeMS) noexcept { TimeChange(passTimeMS, totalTimeMS_); }
    void TimeChange(std::int32_t passTimeMS, std::int32_t totalTimeMS) noexcept;
    void ClearCD() noexcept { passTimeMS_ = totalTimeMS_; }
    void DecreaseCD(std::int32_t timeMS) noexcept;
    void DecreaseCD_Pct(float pct) noexcept;

    // A step of a unit that casts so fast.
    void Update(std::int32_t intervalMS, float fastCastRate) noexcept;

private:
    std::int32_t ActionTimeMS(std::int32_t index) const;

    Ref<Template::SkillTemplate> data_;
    std::int32_t totalTimeMS_;
    std::int32_t passTimeMS_;
    // What PassTimeMS was when the skill was stopped, or last stood ready.
    std::int32_t stopTimeMS_;
    std::int32_t currentActionID_ = 0;
};

}  // namespace Orbel::Data::Helper
