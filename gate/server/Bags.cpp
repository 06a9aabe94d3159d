#include <algorithm>
#include <limits>

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/Guid.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "gate/server/Mails.h"
#include "gate/server/News.h"
#include "gate/server/Rewards.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server::Bags {

namespace {

using Stacks = HashMap<Text, Ref<Stack>>;

bool IsCounter(std::int32_t item) {
    return item <= Bag::VirtualMax;
}

std::string_view KeyOf(std::int32_t item) {
    return IsCounter(item) ? Bag::Bag_Key_Virtual : Bag::Bag_Key_Main;
}
// The bag for this item, for changes in it and in its stacks.
Stacks& BagOf(Player& player, std::int32_t item) {
    return *player.Get<Bag>().Map->Get(KeyOf(item));
}

bool IsOver(const Stack& stack, std::int64_t now) {
    return stack.end_time > 0 && stack.end_time < now;
}

// The player's stacks of an item. Those that end first come first, and those without an end last.
std::vector<Ref<Stack>> StacksOf(const Player& player, std::int32_t item) {
    std::vector<Ref<Stack>> stacks;
    const std::int64_t now = player.Lobby().Clock.Seconds();
    for (const Ref<Stack>& stack : player.Look<Bag>().Map->Get(KeyOf(item))->Values())
        if (stack->template_id == item && !IsOver(*stack, now)) stacks.push_back(stack);
    std::ranges::stable_sort(stacks, {}, [](const Ref<Stack>& stack) {
        return stack->end_time > 0 ? stack->end_time : std::numeric_limits<std::int64_t>::max();
    });
    return stacks;
}

// Clothes hang in the wardrobe.
bool FillsBag(const Player& player, std::int32_t item) {
    const auto row = player.Lobby().Tables().GetItemDetail(item);
    return !IsCounter(item) && (row == nullptr || row->ItemClass != Kavra::Data::ItemClasses::kClothes);
}

bool IsFull(const Player& player) {
    const std::int64_t now = player.Lobby().Clock.Seconds();
    const auto stacks = player.Look<Bag>().Map->Get(Bag::Bag_Key_Main)->Values();
    return std::ranges::count_if(stacks, [&](const Ref<Stack>& stack) {
               return !IsOver(*stack, now) && FillsBag(player, stack->template_id);
           }) >= Bag::MaxCapacity;
}

// How many seconds such an item lasts; 0 for ever. Counters have a single stack, which stays.
std::int64_t LifeOf(const Player& player, std::int32_t item) {
    const auto row = player.Lobby().Tables().GetItemDetail(item);
    return row == nullptr || IsCounter(item) ? 0 : std::max<std::int64_t>(row->ItemTime, 0);
}

// The stack that new items of this kind join, which may be a new one. Null when the bag has no place for it.
Ref<Stack> PlaceFor(Player& player, std::int32_t item, ItemSourceEnum source) {
    Stacks& bag = BagOf(player, item);
    const std::int64_t lasts = LifeOf(player, item);
    const std::int64_t end = lasts == 0 ? 0 : player.Lobby().Clock.Seconds() + lasts;
    for (const Ref<Stack>& stack : StacksOf(player, item))
        if (stack->end_time == end) return stack;
    if (FillsBag(player, item) && IsFull(player)) return nullptr;
    auto stack = MakeRef<Stack>();
    // Clients tell the two bags apart by whether the uuid is a number.
    stack->uuid = IsCounter(item) ? std::to_string(item) : "item-" + CUtils::NewGuid();
    stack->template_id = item;
    stack->created_time = player.Lobby().Clock.Now();
    stack->life_time = lasts;
    stack->end_time = end;
    stack->isNew = source != ItemSourceEnum::GetAndNoShow;
    bag.Put(stack->uuid, stack);
    return stack;
}

// The goods, with the contents of gifts that open by themselves in place of those gifts.
Goods Open(const Player& player, const Goods& goods) {
    Lobby& lobby = player.Lobby();
    Goods opened;
    for (const auto& [item, count] : goods) {
        const auto row = lobby.Tables().GetItemDetail(item);
        if (row != nullptr && row->AutoUse)
            opened.Add(Rewards::Inside(player, *row, count));
        else
            opened.Add(item, count);
    }
    return opened;
}

void CheckSums(const Player& player, const Goods& goods) {
    for (const auto& [item, count] : goods) {
        std::int64_t sum = item == kExperience ? player.Role->exp : Count(player, item);
        if (__builtin_add_overflow(sum, count, &sum)) throw OverflowException();
    }
}

void PushChange(const Player& player, const std::vector<Ref<Stack>>& stacks, const Goods& gained,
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

void Learn(Player& player, std::int64_t experience) {
    player.Role->exp += experience;
    player.Role->Level = player.Lobby().Tables().GetLevelAndExpByExp(player.Role->exp).Level;
    player.PushRole({RoleChangeField::Exp});
}

// The goods must be opened and checked already.
void Put(Player& player, const Goods& goods, ItemSourceEnum source) {
    std::vector<Ref<Stack>> changed;
    Goods gained;
    Goods misfits;
    for (const auto& [item, count] : goods) {
        if (item == kExperience) {
            Learn(player, count);
        } else if (const Ref<Stack> stack = PlaceFor(player, item, source)) {
            stack->num += count;
            changed.push_back(stack);
        } else {
            misfits.Add(item, count);
            continue;
        }
        gained.Add(item, count);
    }
    if (!misfits.IsEmpty()) Mails::Send(player, Kavra::Data::Letters::kFullBag, misfits);
    if (gained.IsEmpty()) return;
    PushChange(player, changed, gained, source);
    player.Lobby().On<GoodsGained>()(player, GoodsGained{gained, source});
}

}  // namespace

std::int64_t Count(const Player& player, std::int32_t item) {
    std::int64_t count = 0;
    for (const Ref<Stack>& stack : StacksOf(player, item)) count += stack->num;
    return count;
}

bool Has(const Player& player, const Goods& goods) {
    return std::ranges::all_of(goods,
                               [&](const auto& entry) { return Count(player, entry.first) >= entry.second; });
}

bool Take(Player& player, const Goods& goods, ItemSourceEnum source) {
    if (!Has(player, goods)) return false;
    Pieces pieces;
    for (auto [item, missing] : goods) {
        for (const Ref<Stack>& stack : StacksOf(player, item)) {
            if (missing == 0) break;
            pieces.emplace_back(stack, std::min(stack->num, missing));
            missing -= pieces.back().second;
        }
    }
    Take(player, pieces, source);
    return true;
}

void Take(Player& player, const Pieces& pieces, ItemSourceEnum source) {
    std::vector<Ref<Stack>> changed;
    Goods spent;
    for (const auto& [stack, count] : pieces) {
        Stacks& bag = BagOf(player, stack->template_id);
        stack->num -= count;
        if (stack->num == 0) bag.Remove(stack->uuid);
        changed.push_back(stack);
        spent.Add(stack->template_id, count);
    }
    if (changed.empty()) return;
    PushChange(player, changed, {}, source);
    player.Lobby().On<GoodsSpent>()(player, GoodsSpent{spent, source});
}

void Give(Player& player, const Goods& goods, ItemSourceEnum source) {
    const Goods opened = Open(player, goods);
    CheckSums(player, opened);
    Put(player, opened, source);
}

bool Trade(Player& player, const Goods& price, ItemSourceEnum spent, const Goods& goods,
           ItemSourceEnum gained) {
    const Goods opened = Open(player, goods);
    CheckSums(player, opened);
    if (!Take(player, price, spent)) return false;
    Put(player, opened, gained);
    return true;
}

Ref<Stack> Find(const Player& player, const Text& uuid) {
    for (const Ref<Stacks>& bag : player.Look<Bag>().Map->Values())
        if (const Ref<Stack> stack = bag->Get(uuid))
            return IsOver(*stack, player.Lobby().Clock.Seconds()) ? nullptr : stack;
    return nullptr;
}

void MarkAsSeen(Player& player, const std::set<std::int32_t>& items) {
    std::vector<Ref<Stack>> changed;
    player.Touch();
    for (const std::int32_t item : items) {
        for (const Ref<Stack>& stack : StacksOf(player, item))
            if (std::exchange(stack->isNew, false)) changed.push_back(stack);
    }
    if (!changed.empty()) PushChange(player, changed, {}, ItemSourceEnum::CostNone);
}

void ThrowAwayWhatIsOver(Player& player) {
    const std::int64_t now = player.Lobby().Clock.Seconds();
    for (const Ref<Stacks>& bag : player.Get<Bag>().Map->Values()) {
        std::vector<Text> over;
        for (const auto& [uuid, stack] : *bag)
            if (IsOver(*stack, now)) over.push_back(uuid);
        for (const Text& uuid : over) bag->Remove(uuid);
    }
}

}  // namespace Gate::Server::Bags
