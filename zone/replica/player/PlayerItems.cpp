/*
 * Mirrors the item slots that the server reports, and runs the waiting times that begin when an
 * item is used. The two lists are independent: a waiting time belongs to a template ID, so it
 * counts for each slot with that item and outlasts a Reset. Use starts it, and Update has to be
 * called with the elapsed time to run it down and drop it.
 */
#include "zone/replica/player/PlayerItems.h"

#include <algorithm>
#include <ranges>

#include "zone/data/root/TemplateManager.h"

namespace Varnis::Game3D::Slave::Layer {

// The pointer leads into the vector, so it must not be kept across a Reset.
const PlayerItems::ItemSlot* PlayerItems::GetItem(std::int32_t index) const {
    return index >= 0 && index < std::ssize(slots_) ? &slots_[static_cast<std::size_t>(index)] : nullptr;
}

const PlayerItems::ItemSlot* PlayerItems::GetItemByTemplateID(std::int32_t id) const {
    for (const ItemSlot& slot : slots_ | std::views::reverse)
        if (!slot.IsEmpty() && slot.Data->ID == id) return &slot;
    return nullptr;
}

// Tag can be read without a check because Use adds no entry without a template. The pointer must
// not be kept across Use or Update, which change the vector.
const PlayerItems::CoolDown* PlayerItems::GetCoolDownItem(std::int32_t itemTemplateID) const {
    const auto found = std::ranges::find(coolDowns_, itemTemplateID,
                                         [](const CoolDown& coolDown) { return coolDown.Tag->ID; });
    return found != coolDowns_.end() ? &*found : nullptr;
}

// Slots with a count of 0 stay as empty as Reset left them. Entries past the limit of Reset find
// no slot in SyncItem and are dropped.
void PlayerItems::SyncItems(const Varnis::Array<ClientStruct_UnitItemStatus>& items) {
    Reset(items.Length(0));
    for (std::int32_t index = 0; index < items.Length(0); ++index)
        if (items[index].Count > 0) SyncItem(index, items[index].ItemTemplateID, items[index].Count);
}

void PlayerItems::SyncItem(std::int32_t index, std::int32_t itemTemplateID, std::int32_t count) {
    if (GetItem(index) == nullptr) return;
    const Ref<ItemTemplate> item = templates_.GetItem(itemTemplateID);
    if (item) slots_[static_cast<std::size_t>(index)] = {item, count};
}

// The old entry goes first, so an item has at most one waiting time and a new use starts it from
// the full length.
void PlayerItems::Use(std::int32_t itemTemplateID) {
    const Ref<ItemTemplate> item = templates_.GetItem(itemTemplateID);
    const auto use = item ? item->Abilities->GetComponentAs<ItemUseable>(false) : nullptr;
    if (!use || use->UseCoolDownTimeMS < 1) return;
    std::erase_if(coolDowns_, [&](const CoolDown& coolDown) { return coolDown.Tag->ID == itemTemplateID; });
    coolDowns_.emplace_back(item, use->UseCoolDownTimeMS);
}

void PlayerItems::Update(std::int32_t intervalMS) {
    for (CoolDown& coolDown : coolDowns_) coolDown.Update(intervalMS);
    std::erase_if(coolDowns_, [](const CoolDown& coolDown) { return coolDown.IsEnd(); });
}

}  // namespace Varnis::Game3D::Slave::Layer
