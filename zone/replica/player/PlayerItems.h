#pragma once

#include <algorithm>
#include <vector>

#include "framework/core/collections/ArrayND.h"
#include "framework/core/time/TimeExpire.h"
#include "zone/messages/ObjectRecords.schema.h"
#include "zone/replica/Names.h"

namespace Varnis::Game3D::Slave::Layer {

// What the own player carries, as far as it matters in the zone, and what he has to wait for before he can
// use it again.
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
    // Null outside of the list.
    const ItemSlot* GetItem(std::int32_t index) const;
    // The last one with such an item; null when there is none.
    const ItemSlot* GetItemByTemplateID(std::int32_t id) const;
    // Null for an item that can be used at once.
    const CoolDown* GetCoolDownItem(std::int32_t itemTemplateID) const;

    // ---- What the server tells. Items without a template leave their slot as it was.

    // That many slots, all of them empty. Nobody has more than a thousand, whatever a message says.
    void Reset(std::int32_t count) {
        slots_.assign(static_cast<std::size_t>(std::clamp(count, 0, 1000)), {});
    }
    void SyncItems(const Varnis::Array<ClientStruct_UnitItemStatus>& items);
    void SyncItem(std::int32_t index, std::int32_t itemTemplateID, std::int32_t count);
    // Used an item.
    void Use(std::int32_t itemTemplateID);

    void Update(std::int32_t intervalMS);

private:
    TemplateManager& templates_;
    std::vector<ItemSlot> slots_;
    std::vector<CoolDown> coolDowns_;
};

}  // namespace Varnis::Game3D::Slave::Layer
