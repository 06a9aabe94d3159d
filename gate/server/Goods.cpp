#include "gate/server/Goods.h"

#include <algorithm>

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/Guid.h"
#include "gate/server/Lobby.h"
#include "gate/server/News.h"
#include "protocol/messages/shop/Items.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server {

Goods::Goods(const Ref<Array<Ref<Item>>>& items) {
    if (items == nullptr) return;
    for (const Ref<Item>& item : *items) Add(item->id, item->num);
}

Goods& Goods::Add(std::int32_t item, std::int64_t count) {
    if (count < 1) return *this;
    std::int64_t& sum = counts_[item];
    if (__builtin_add_overflow(sum, count, &sum)) throw OverflowException();
    return *this;
}

Goods& Goods::Add(const Goods& more) {
    for (const auto& [item, count] : more) Add(item, count);
    return *this;
}

Goods Goods::Times(std::int64_t times) const {
    if (times < 1) throw ArgumentException("Nobody takes less than one.");
    Goods all = *this;
    for (auto& [item, count] : all.counts_)
        if (__builtin_mul_overflow(count, times, &count)) throw OverflowException();
    return all;
}

namespace Bags {

namespace {

using Stacks = HashMap<Text, Ref<ItemSnap>>;

bool IsCounter(std::int32_t item) {
    return item <= Bag::VirtualMax;
}

Stacks& BagOf(const Player& player, std::int32_t item) {
    return *player.Get<Bag>().Map->Get(IsCounter(item) ? Bag::Bag_Key_Virtual : Bag::Bag_Key_Main);
}

// Null when there is none.
Ref<ItemSnap> StackOf(const Player& player, std::int32_t item) {
    for (const auto& [uuid, stack] : BagOf(player, item))
        if (stack->template_id == item) return stack;
    return nullptr;
}

Ref<ItemSnap> NewStack(const Player& player, std::int32_t item) {
    auto stack = MakeRef<ItemSnap>();
    // Clients tell the two bags apart by whether the uuid is a number.
    stack->uuid = IsCounter(item) ? std::to_string(item) : "item-" + CUtils::NewGuid();
    stack->template_id = item;
    stack->created_time = player.Lobby().Clock.Now();
    stack->isNew = true;
    BagOf(player, item).Put(stack->uuid, stack);
    return stack;
}

void PushChange(const Player& player, const std::vector<Ref<ItemSnap>>& stacks, const Goods& gained,
                ItemSourceEnum source) {
    std::vector<Ref<Goods::Item>> items;
    for (const auto& [id, count] : gained) {
        items.push_back(MakeRef<Goods::Item>());
        items.back()->id = id;
        items.back()->num = count;
    }
    auto notify = MakeRef<ItemChangeShowNotify>();
    notify->items = ArrayOf(stacks);
    notify->changeItem = ArrayOf(items);
    notify->type = static_cast<std::int32_t>(source);
    player.Push(notify);
}

}  // namespace

std::int64_t Count(const Player& player, std::int32_t item) {
    const Ref<ItemSnap> stack = StackOf(player, item);
    return stack == nullptr ? 0 : stack->num;
}

bool Has(const Player& player, const Goods& goods) {
    return std::ranges::all_of(goods,
                               [&](const auto& entry) { return Count(player, entry.first) >= entry.second; });
}

bool Take(Player& player, const Goods& goods, ItemSourceEnum source) {
    if (!Has(player, goods)) return false;
    std::vector<Ref<ItemSnap>> changed;
    for (const auto& [item, count] : goods) {
        const Ref<ItemSnap> stack = StackOf(player, item);
        stack->num -= count;
        if (stack->num == 0) BagOf(player, item).Remove(stack->uuid);
        changed.push_back(stack);
    }
    if (changed.empty()) return true;
    PushChange(player, changed, {}, source);
    player.Lobby().On<GoodsSpent>()(player, GoodsSpent{goods, source});
    return true;
}

void Give(Player& player, const Goods& goods, ItemSourceEnum source) {
    std::vector<Ref<ItemSnap>> changed;
    for (const auto& [item, count] : goods) {
        if (item == kExperience) {
            player.Role->exp += count;
            player.Role->Level = player.Lobby().Tables().GetLevelAndExpByExp(player.Role->exp).Level;
            player.PushRole({RoleChangeField::Exp});
            continue;
        }
        Ref<ItemSnap> stack = StackOf(player, item);
        if (stack == nullptr) stack = NewStack(player, item);
        stack->num += count;
        changed.push_back(stack);
    }
    if (goods.IsEmpty()) return;
    PushChange(player, changed, goods, source);
    player.Lobby().On<GoodsGained>()(player, GoodsGained{goods, source});
}

}  // namespace Bags

}  // namespace Gate::Server
