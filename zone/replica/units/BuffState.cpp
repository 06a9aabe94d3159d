#include "zone/replica/units/BuffState.h"

#include <algorithm>
#include <utility>

#include "base/geometry/numbers/Numbers.h"
#include "framework/core/collections/ArrayList.h"
#include "zone/data/UnitTemplates.schema.h"
#include "zone/data/moves/Times.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

BuffState::BuffState(Ref<BuffTemplate> data, LayerUnit& owner, std::uint32_t senderID, bool isEquip)
    : UnitPart(owner), data_(std::move(data)), senderID_(senderID), isEquip_(isEquip) {}

std::int32_t BuffState::LeftTimeMS() const noexcept {
    return std::max(0, totalTimeMS_ - passTimeMS_);
}

float BuffState::CDAmount() const noexcept {
    return passTimeMS_ >= totalTimeMS_ ? 1
                                       : static_cast<float>(passTimeMS_) / static_cast<float>(totalTimeMS_);
}

Ref<BuffAvatarChangeAbility> BuffState::AvatarChange() const {
    return data_->Abilities->GetComponentAs<BuffAvatarChangeAbility>(true);
}

void BuffState::Sync(std::int32_t level, std::uint8_t overlayLevel, std::int32_t totalTimeMS,
                     std::int32_t passTimeMS) {
    level_ = level;
    overlayLevel_ = overlayLevel;
    totalTimeMS_ = totalTimeMS;
    if (passTimeMS < passTimeMS_ || passTimeMS_ == 0) {
        hits_.Reset(data_->HitIntervalMS);
        hits_.SetFirstTimeEnable(true);
        frames_.Clear();
        frames_.AddRange(*data_->KeyFrames);
        passTimeMS_ = 0;
    }
    if (passTimeMS > passTimeMS_) {
        hits_.SetPassTime(Remainder(passTimeMS, data_->HitIntervalMS));
        hits_.SetFirstTimeEnable(false);
        frames_.DoKeyFrames(passTimeMS, [](const auto&) {});
        passTimeMS_ = passTimeMS;
    }
    if (const auto change = AvatarChange()) {
        Owner().SetBodyHitSize(change->BodyHitSize);
        Owner().SetBodySize(change->BodySize);
    }
}

void BuffState::OnUpdate(std::int32_t intervalMS) {
    frames_.DoKeyFrames(passTimeMS_, [this](const auto& frame) { Owner().PlayEffect(frame->Effect); });
    const bool hits = hits_.Update(intervalMS);
    // The first time is only special at the beginning.
    hits_.SetFirstTimeEnable(false);
    if (hits && data_->HitKeyFrame) Owner().PlayEffect(data_->HitKeyFrame->Effect);
    passTimeMS_ = Orbel::Data::Helper::TimeAfter(passTimeMS_, intervalMS);
}

void BuffState::OnEnd() {
    if (const auto change = AvatarChange()) {
        if (change->BodyHitSize > 0) Owner().SetBodyHitSize(Owner().Info().BodyHitSize);
        if (change->BodySize > 0) Owner().SetBodySize(Owner().Info().BodySize);
    }
    if (data_->EndKeyFrame) Owner().PlayEffect(data_->EndKeyFrame->Effect);
}

namespace {

// Distinguishes buffs of the same kind.
std::uint32_t KeyOf(const BuffState& buff, std::uint32_t senderID) {
    return buff.Data()->IsDuplicating ? senderID : 0;
}

}  // namespace

Ref<BuffState> BuffMap::Get(std::int32_t buffID, std::uint32_t senderID) const {
    const auto found = std::ranges::find_if(buffs_, [=](const Ref<BuffState>& buff) {
        return buff->BuffID() == buffID &&
               (senderID == 0 || KeyOf(*buff, buff->SenderID()) == KeyOf(*buff, senderID));
    });
    return found != buffs_.end() ? *found : nullptr;
}

void BuffMap::Put(const Ref<BuffState>& buff) {
    const auto last = std::find_if(buffs_.rbegin(), buffs_.rend(), [&](const Ref<BuffState>& other) {
        return other->BuffID() == buff->BuffID();
    });
    buffs_.insert(last != buffs_.rend() ? last.base() : buffs_.end(), buff);
}

Ref<BuffState> BuffMap::RemoveByKey(std::int32_t buffID, std::uint32_t senderID) {
    const auto found = std::ranges::find_if(buffs_, [=](const Ref<BuffState>& buff) {
        return buff->BuffID() == buffID && KeyOf(*buff, buff->SenderID()) == KeyOf(*buff, senderID);
    });
    if (found == buffs_.end()) return nullptr;
    Ref<BuffState> removed = std::move(*found);
    buffs_.erase(found);
    removed->KeepOwner();
    return removed;
}

void BuffMap::Clear() {
    for (const auto& buff : buffs_) buff->KeepOwner();
    buffs_.clear();
}

}  // namespace Varnis::Game3D::Slave::Layer
