#pragma once

#include "framework/core/collections/ArrayList.h"
#include "zone/data/BuffTemplates.schema.h"
#include "zone/replica/LayerObject.h"

namespace Orbel::Data::Message {
struct AddItemEvent;
struct SyncItemInfo;
}  // namespace Orbel::Data::Message

namespace Varnis::Game3D::Slave::Layer {

// An item that lies in the zone until the server takes it away. Its first message has its kind and its time;
// later ones only move it. Times are in milliseconds.
class LayerItem : public LayerZoneEntity {
public:
    // `add` is null for an item that was there before the player.
    LayerItem(const Ref<ItemTemplate>& info, const Ref<SyncItemInfo>& syn, LayerZone& parent,
              const Ref<AddItemEvent>& add, std::string_view className = "LayerItem");

    const Ref<ItemTemplate>& Info() const noexcept { return info_; }
    const Ref<SyncItemInfo>& SyncInfo() const noexcept { return syncInfo_; }
    // The sender of the message that added the item. May be null.
    const Ref<Object>& EventSender() const noexcept { return eventSender_; }

    // The first ability of exactly this class, such as ItemPickable. Null if the item has none.
    template <class Ability>
    Ref<Ability> GetAbility() const {
        return info_->Abilities->template GetComponentAs<Ability>(false);
    }

    std::int32_t TotalTimeMS() const noexcept { return totalTimeMS_; }
    // The time that is left. At 0 the item still stays until the server removes it.
    std::int32_t ExpireTimeMS() const noexcept { return expireTimeMS_; }
    std::int32_t PassTimeMS() const noexcept { return totalTimeMS_ - expireTimeMS_; }

    std::uint8_t Force() const;
    std::string_view Alias() const;
    std::string_view Name() const override;
    std::string_view DisplayName() const override { return info_->Name; }
    std::int32_t TemplateID() const override { return info_->ID; }
    float BodyBlockSize() const override { return info_->BodySize; }
    float BodyHeight() const override { return info_->BodyHeight; }
    bool IsStaticBlock() const override { return false; }
    const IZoneShape* ZoneShape() const override { return nullptr; }

    // Plays the DropEffect of the template.
    void OnAdded() override;
    void DoEvent(const Ref<ObjectNotify>& e) override;
    void UpdateAI() override {}
    void Update() override;

private:
    const Ref<ItemTemplate> info_;
    const Ref<SyncItemInfo> syncInfo_;
    const Ref<Object> eventSender_;
    std::int32_t totalTimeMS_;
    std::int32_t expireTimeMS_;
};

}  // namespace Varnis::Game3D::Slave::Layer
