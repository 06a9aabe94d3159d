#pragma once

#include <algorithm>
#include <vector>

#include "framework/core/collections/ArrayND.h"
#include "framework/core/time/TimeExpire.h"
#include "zone/messages/ObjectRecords.schema.h"
#include "zone/replica/Names.h"

namespace Varnis::Game3D::Slave::Layer {

// The items of the own player as the zone needs them, and how long he has to wait before he can use an item
// again.
class PlayerItems {
public:
    struct ItemSlot {
        Ref<ItemTemplate> Data;
        std::int32_t Count = 0;

        bool IsEmpty() const { return Count == 0 || !Data; }
    };
    using CoolDown = TimeExpire<Ref<ItemTemplate>>;

    explicit PlayerItems(TemplateManager& templates) : templates_(templates) {}

    const std::vector<ItemSlot>& Slots() const { return slots_; }
    // Null if there is no slot with this index.
    const ItemSlot* GetItem(std::int32_t index) const;
    // The last slot with this item. Null if there is none.
    const ItemSlot* GetItemByTemplateID(std::int32_t id) const;
    // Null if the item can be used at once.
    const CoolDown* GetCoolDownItem(std::int32_t itemTemplateID) const;

    // ---- Messages of the server. An item without a template leaves its slot unchanged.

    // Sets the number of slots and empties all. Limited to a thousand, whatever a message says.
    void Reset(std::int32_t count) {
        slots_.assign(static_cast<std::size_t>(std::clamp(count, 0, 1000)), {});
    }
    void SyncItems(const Varnis::Array<ClientStruct_UnitItemStatus>& items);
    void SyncItem(std::int32_t index, std::int32_t itemTemplateID, std::int32_t count);
    // The player has used an item.
    void Use(std::int32_t itemTemplateID);

    void Update(std::int32_t intervalMS);

private:
    TemplateManager& templates_;
    std::vector<ItemSlot> slots_;
    std::vector<CoolDown> coolDowns_;
};

}  // namespace Varnis::Game3D::Slave::Layer
