#pragma once

#include <vector>

#include "framework/core/time/TimeInterval.h"
#include "zone/data/BuffTemplates.schema.h"
#include "zone/data/moves/PopupKeyFrames.h"
#include "zone/replica/Names.h"
#include "zone/replica/units/UnitPart.h"

namespace Varnis::Game3D::Slave::Layer {

// A buff of a unit, with the time as the server counts it. It plays effects and changes the size of the unit.
// It ends when the server says so, not when its time is up. Times are in milliseconds.
class BuffState : public UnitPart {
public:
    BuffState(Ref<BuffTemplate> data, LayerUnit& owner, std::uint32_t senderID, bool isEquip);

    const Ref<BuffTemplate>& Data() const noexcept { return data_; }
    std::int32_t BuffID() const { return data_->ID; }
    // The unit that gave the buff.
    std::uint32_t SenderID() const noexcept { return senderID_; }
    // Whether the buff comes from something that the unit wears. Such a buff has no time limit.
    bool IsEquip() const noexcept { return isEquip_; }
    std::int32_t BuffLevel() const noexcept { return level_; }
    // How many buffs of this kind are stacked.
    std::uint8_t OverlayLevel() const noexcept { return overlayLevel_; }

    std::int32_t TotalTimeMS() const noexcept { return totalTimeMS_; }
    std::int32_t PassTimeMS() const noexcept { return passTimeMS_; }
    std::int32_t LeftTimeMS() const noexcept;
    // The share of its time that has passed, 0..1.
    float CDAmount() const noexcept;
    bool IsDone() const noexcept { return !isEquip_ && passTimeMS_ >= totalTimeMS_; }

    // If the time goes back, or if it was 0, the buff begins anew. Effects before `passTimeMS` are not
    // played.
    void Sync(std::int32_t level, std::uint8_t overlayLevel, std::int32_t totalTimeMS,
              std::int32_t passTimeMS);
    void OnUpdate(std::int32_t intervalMS);
    void OnEnd();

private:
    Ref<BuffAvatarChangeAbility> AvatarChange() const;

    Ref<BuffTemplate> data_;
    std::uint32_t senderID_;
    std::int32_t level_ = 0;
    std::int32_t totalTimeMS_ = 0;
    std::int32_t passTimeMS_ = 0;
    std::uint8_t overlayLevel_ = 0;
    bool isEquip_;
    TimeInterval<> hits_{0};
    Orbel::Data::Helper::PopupKeyFrames<BuffTemplate_KeyFrame> frames_;
};

// The buffs of a unit: one of each kind or, if the template says so, one of each kind from each sender. Buffs
// of one kind are side by side, in the order in which they came.
class BuffMap {
public:
    int Count() const noexcept { return static_cast<int>(buffs_.size()); }
    const Ref<BuffState>& operator[](int index) const { return buffs_[index]; }

    // Null if there is none. The sender 0 finds the first buff of this kind.
    Ref<BuffState> Get(std::int32_t buffID, std::uint32_t senderID) const;
    void Put(const Ref<BuffState>& buff);
    // Null if there is none. For buffs that each sender gives separately, the sender has to match exactly.
    Ref<BuffState> RemoveByKey(std::int32_t buffID, std::uint32_t senderID);
    void Clear();

private:
    std::vector<Ref<BuffState>> buffs_;
};

}  // namespace Varnis::Game3D::Slave::Layer
