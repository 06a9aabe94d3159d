#pragma once

#include <vector>

#include "framework/core/time/TimeInterval.h"
#include "zone/data/BuffTemplates.schema.h"
#include "zone/data/moves/PopupKeyFrames.h"
#include "zone/replica/Names.h"
#include "zone/replica/units/UnitPart.h"

namespace Varnis::Game3D::Slave::Layer {

// A buff that a unit has, as the server counts it. It plays its effects and changes the size of the unit. It
// ends when the server says so, not when its time is up. Times are in milliseconds.
class BuffState : public UnitPart {
public:
    BuffState(Ref<BuffTemplate> data, LayerUnit& owner, std::uint32_t senderID, bool isEquip);

    const Ref<BuffTemplate>& Data() const noexcept { return data_; }
    std::int32_t BuffID() const { return data_->ID; }
    // Who gave it.
    std::uint32_t SenderID() const noexcept { return senderID_; }
    // A buff of something that the unit wears, which has no time.
    bool IsEquip() const noexcept { return isEquip_; }
    std::int32_t BuffLevel() const noexcept { return level_; }
    // How many of them lie on each other.
    std::uint8_t OverlayLevel() const noexcept { return overlayLevel_; }

    std::int32_t TotalTimeMS() const noexcept { return totalTimeMS_; }
    std::int32_t PassTimeMS() const noexcept { return passTimeMS_; }
    std::int32_t LeftTimeMS() const noexcept;
    // How much of its time has passed, from 0 to 1.
    float CDAmount() const noexcept;
    bool IsDone() const noexcept { return !isEquip_ && passTimeMS_ >= totalTimeMS_; }

    // A time that goes back, and one that is 0, begins the buff anew. What lies before `passTimeMS` is not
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

// The buffs of a unit: one of each kind, or one from each sender where the template says so. Those of one
// kind lie side by side, in the order in which they came.
class BuffMap {
public:
    int Count() const noexcept { return static_cast<int>(buffs_.size()); }
    const Ref<BuffState>& operator[](int index) const { return buffs_[index]; }

    // Null when there is none. 0 stands for the first sender.
    Ref<BuffState> Get(std::int32_t buffID, std::uint32_t senderID) const;
    void Put(const Ref<BuffState>& buff);
    // Null when there is none. 0 stands for nobody else here.
    Ref<BuffState> RemoveByKey(std::int32_t buffID, std::uint32_t senderID);
    void Clear();

private:
    std::vector<Ref<BuffState>> buffs_;
};

}  // namespace Varnis::Game3D::Slave::Layer
