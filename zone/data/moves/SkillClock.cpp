/*
 * Counts the passed time up towards the full cooldown, and goes on counting once the skill is
 * ready. Launch sets the count back to 0 and Update advances it, while NextAction reads it
 * together with the stop time to choose the action that follows.
 */
#include "zone/data/moves/SkillClock.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "base/geometry/numbers/Numbers.h"
#include "framework/core/collections/ArrayList.h"
#include "zone/data/moves/Times.h"

namespace Orbel::Data::Helper {

SkillClock::SkillClock(Ref<Template::SkillTemplate> data)
    : data_(std::move(data)),
      totalTimeMS_(data_->CoolDownMS),
      passTimeMS_(totalTimeMS_),
      stopTimeMS_(totalTimeMS_) {}

std::int32_t SkillClock::LeftCDTimeMS() const noexcept {
    if (data_->IsCoolDownWithAction || passTimeMS_ >= totalTimeMS_) return 0;
    // The passed time can be set below 0, so the difference is taken in 64 bits and then limited.
    const std::int64_t left = std::int64_t{totalTimeMS_} - passTimeMS_;
    return static_cast<std::int32_t>(std::min<std::int64_t>(left, std::numeric_limits<std::int32_t>::max()));
}

float SkillClock::CDAmount() const noexcept {
    if (!IsCD()) return 1;
    return std::clamp(static_cast<float>(passTimeMS_) / static_cast<float>(totalTimeMS_), 0.0F, 1.0F);
}

std::int32_t SkillClock::ActionTimeMS(std::int32_t index) const {
    return (*data_->ActionQueue)[index]->TotalTimeMS();
}

// With IsCoolDownWithAction the cooldown is as long as what is played: one action, or the whole
// queue.
std::int32_t SkillClock::FullTimeCD(std::int32_t action) const {
    if (!data_->IsCoolDownWithAction) return data_->CoolDownMS;
    return data_->IsSingleAction ? ActionTimeMS(action) : data_->ActionQueueTimeMS();
}

std::uint8_t SkillClock::NextAction() const {
    const int count = data_->ActionQueue->Count();
    // Leaving on an empty queue also keeps the remainders below from dividing by 0.
    if (!data_->IsSingleAction || count == 0) return 0;
    const std::int32_t lasts =
        data_->IsCoolDownWithAction ? ActionTimeMS(currentActionID_ % count) : totalTimeMS_;
    const std::int32_t pause = data_->SingleActionCoolDownMS;
    // After too long a pause, the next use begins with the first action again.
    if (passTimeMS_ - stopTimeMS_ >= pause && passTimeMS_ >= lasts + pause) return 0;
    // After action 2 of 3 comes (2 + 1) % 3 = 0, the first again.
    return static_cast<std::uint8_t>((currentActionID_ + 1) % count);
}

void SkillClock::Launch(std::int32_t action, std::optional<std::int32_t> totalTimeMS) {
    // Looked up before any field changes, even if `totalTimeMS` replaces it, so that a bad index
    // leaves the clock as it was.
    const std::int32_t lasts = FullTimeCD(action);
    totalTimeMS_ = totalTimeMS.value_or(lasts);
    passTimeMS_ = 0;
    currentActionID_ = action;
}

void SkillClock::TimeChange(std::int32_t passTimeMS, std::int32_t totalTimeMS) noexcept {
    passTimeMS_ = passTimeMS;
    totalTimeMS_ = totalTimeMS;
    if (passTimeMS_ >= totalTimeMS_) stopTimeMS_ = passTimeMS_;
}

void SkillClock::DecreaseCD(std::int32_t timeMS) noexcept {
    // Unlike Update, this leaves the stop time alone, even if it ends the cooldown.
    passTimeMS_ = TimeAfter(passTimeMS_, timeMS);
}

void SkillClock::DecreaseCD_Pct(float pct) noexcept {
    // The share is of the full cooldown, not of what is left: 0.25 of 8000 takes off 2000.
    DecreaseCD(Varnis::TruncateTo<std::int32_t>(static_cast<float>(totalTimeMS_) * pct));
}

void SkillClock::Update(std::int32_t intervalMS, float fastCastRate) noexcept {
    SetPassTime(TimeAfter(passTimeMS_, PassedMS(intervalMS, fastCastRate)));
}

}  // namespace Orbel::Data::Helper
