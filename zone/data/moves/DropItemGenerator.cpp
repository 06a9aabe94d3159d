/*
 * Draws from each list by laying the percentages of its items end to end and looking where a
 * random number from 0 to 100 falls. The winners are then matched with their templates and
 * repeated by count.
 */
#include "zone/data/moves/DropItemGenerator.h"

#include "framework/core/util/RandomChoice.h"
#include "zone/data/root/TemplateManager.h"

namespace Orbel::Data::Helper {

namespace {

Ref<Misc::DropItem> Draw(std::vector<Ref<Misc::DropItem>>& items, Varnis::Random& random) {
    // The first item that fits wins, so the order decides a draw that lies on the border between two items.
    Varnis::CUtils::RandomList(random, items);
    const auto draw = static_cast<float>(random.NextDouble() * 100);
    float sum = 0;
    for (const auto& item : items) {
        // With items of 30 and 50 percent in this order, a draw of 40 picks the second, and 85
        // lies beyond both and picks none.
        if (draw >= sum && draw <= sum + item->DropPercent) return item;
        sum += item->DropPercent;
    }
    return nullptr;
}

}  // namespace

DropItemGenerator::DropItemGenerator(std::span<const Ref<Misc::DropItemList>> drops) {
    // Copies the lists, because each draw shuffles them in place and the caller's order must not
    // change.
    for (const auto& list : drops) lists_.emplace_back(list->DropItems->begin(), list->DropItems->end());
}

const DropItemGenerator::Drops& DropItemGenerator::Drop(Template::TemplateManager& templates,
                                                        Varnis::Random& random) {
    drops_.clear();
    for (auto& list : lists_) {
        const auto item = Draw(list, random);
        const auto data = item != nullptr ? templates.GetItem(item->ItemTemplateID) : nullptr;
        if (data == nullptr) continue;
        for (std::int32_t i = 0; i < item->DropCount; ++i) drops_.emplace_back(data, item);
    }
    return drops_;
}

}  // namespace Orbel::Data::Helper
