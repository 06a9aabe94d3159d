#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "framework/core/collections/ArrayND.h"
#include "gate/server/Player.h"
#include "protocol/data/TableRows.schema.h"
#include "protocol/data/TaskEnums.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tables/sheets/KnownNumbers.h"

namespace Gate::Server {

// So many of each item, as prices and rewards. What does not fit into a number raises OverflowException, so
// that nobody pays little for very much.
class Goods {
public:
    using Item = Kavra::Data::Table::Data::Item;

    Goods() = default;
    Goods(std::int32_t item, std::int64_t count) { Add(item, count); }
    // Of a table; null is nothing.
    explicit Goods(const Ref<Varnis::Array<Ref<Item>>>& items);

    // Counts below 1 add nothing.
    Goods& Add(std::int32_t item, std::int64_t count);
    Goods& Add(const Goods& more);
    // Of each so many times. ArgumentException below 1.
    Goods Times(std::int64_t times) const;

    bool IsEmpty() const noexcept { return counts_.empty(); }
    std::int64_t Count(std::int32_t item) const {
        const auto found = counts_.find(item);
        return found == counts_.end() ? 0 : found->second;
    }
    // Pairs of an item and its count.
    auto begin() const noexcept { return counts_.begin(); }
    auto end() const noexcept { return counts_.end(); }

private:
    std::map<std::int32_t, std::int64_t> counts_;
};

// What a player owns. Each change pushes the stacks that changed, and is news (GoodsGained, GoodsSpent).
// Stacks whose time is over count for nothing.
namespace Bags {

// Goes to the role, not into the bag.
using Kavra::Data::Items::kExperience;

using Kavra::Data::ItemSourceEnum;
using Stack = Kavra::Data::Info::ItemSnap;

std::int64_t Count(const Player& player, std::int32_t item);
bool Has(const Player& player, const Goods& goods);
// All of it, or nothing: false when something is missing.
[[nodiscard]] bool Take(Player& player, const Goods& goods, ItemSourceEnum source);
// Sources up to 500 show the player a window with what he gets. Some gifts open by themselves, and what finds
// no place comes as a letter. OverflowException, and nothing is given, when somebody would have too many.
void Give(Player& player, const Goods& goods, ItemSourceEnum source);
// Goods for a price: both, or nothing.
[[nodiscard]] bool Trade(Player& player, const Goods& price, ItemSourceEnum spent, const Goods& goods,
                         ItemSourceEnum gained);

// ---- Single stacks

// Null when there is none.
Ref<Stack> Find(const Player& player, const Text& uuid);
// No more than there are of each.
using Pieces = std::vector<std::pair<Ref<Stack>, std::int64_t>>;
void Take(Player& player, const Pieces& pieces, ItemSourceEnum source);
// They are no longer marked as new.
void MarkAsSeen(Player& player, const std::set<std::int32_t>& items);
void ThrowAwayWhatIsOver(Player& player);

}  // namespace Bags

}  // namespace Gate::Server
