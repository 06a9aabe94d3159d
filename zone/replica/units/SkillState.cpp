#include "zone/replica/units/SkillState.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "framework/core/collections/ArrayList.h"
#include "framework/geometry/numbers/Numbers.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

SkillState::SkillState(Ref<SkillTemplate> data, LayerUnit& owner)
    : UnitPart(owner),
      data_(std::move(data)),
      totalTimeMS_(data_->CoolDownMS),
      passTimeMS_(totalTimeMS_),
      stopTimeMS_(totalTimeMS_) {}

bool SkillState::IsActive() const noexcept {
    return state_ == SkillActiveState::Active || state_ == SkillActiveState::ActiveAndHide;
}

bool SkillState::TryLaunch() const {
    return IsActive() && Owner().MP() >= data_->CostMP && Owner().HP() >= data_->CostHP && !IsCD();
}

std::int32_t SkillState::ActionTimeMS(std::int32_t index) const {
    return (*data_->ActionQueue)[index]->TotalTimeMS();
}

std::uint8_t SkillState::NextAction() const {
    const int count = data_->ActionQueue->Count();
    if (!data_->IsSingleAction || count == 0) return 0;
    const std::int32_t lasts =
        data_->IsCoolDownWithAction ? ActionTimeMS(currentActionID_ % count) : totalTimeMS_;
    const std::int32_t pause = data_->SingleActionCoolDownMS;
    // Who waits too long begins anew.
    if (passTimeMS_ - stopTimeMS_ >= pause && passTimeMS_ >= lasts + pause) return 0;
    return static_cast<std::uint8_t>((currentActionID_ + 1) % count);
}

void SkillState::Launch(const UnitLaunchSkillEvent& evt) {
    std::int32_t lasts = data_->CoolDownMS;
    if (data_->IsCoolDownWithAction)
        lasts = data_->IsSingleAction ? ActionTimeMS(evt.action_index) : data_->ActionQueueTimeMS();
    totalTimeMS_ = evt.IsChangeTotalCDTime() ? evt.TotalCDTimeMS : lasts;
    passTimeMS_ = 0;
    percent_ = 0;
    currentActionID_ = evt.action_index;
    actionSpeed_ = evt.IsActionSpeedUP() ? evt.fast_action_rate : 1;
}

void SkillState::SetPassTime(std::int32_t passTimeMS) {
    passTimeMS_ = passTimeMS;
    UpdatePercent();
}

void SkillState::TimeChange(std::int32_t passTimeMS, std::int32_t totalTimeMS) {
    totalTimeMS_ = totalTimeMS;
    SetPassTime(passTimeMS);
}

void SkillState::DecreaseCD(std::int32_t timeMS) noexcept {
    passTimeMS_ = TimeAfter(passTimeMS_, timeMS);
}

void SkillState::DecreaseCD_Pct(float pct) noexcept {
    DecreaseCD(TruncateTo<std::int32_t>(static_cast<float>(totalTimeMS_) * pct));
}

void SkillState::Update(std::int32_t intervalMS) {
    if (IsPauseOnDeactive()) return;
    DecreaseCD(TruncateTo<std::int32_t>(Owner().FastCastRate() * static_cast<float>(intervalMS)));
    UpdatePercent();
}

void SkillState::UpdatePercent() noexcept {
    if (passTimeMS_ >= totalTimeMS_) {
        stopTimeMS_ = passTimeMS_;
        percent_ = 1;
    } else {
        percent_ = std::min(1.0f, static_cast<float>(passTimeMS_) / static_cast<float>(totalTimeMS_));
    }
}

}  // namespace Varnis::Game3D::Slave::Layer
