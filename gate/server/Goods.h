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

// Numbers of items, as in prices and rewards. Sums that do not fit into 64 bits raise OverflowException, so
// that nobody gets very much for a small price.
class Goods {
public:
    using Item = Kavra::Data::Table::Data::Item;

    Goods() = default;
    Goods(std::int32_t item, std::int64_t count) { Add(item, count); }
    // The goods of a column in a table; null stands for none.
    explicit Goods(const Ref<Varnis::Array<Ref<Item>>>& items);

    // Counts below 1 add nothing.
    Goods& Add(std::int32_t item, std::int64_t count);
    Goods& Add(const Goods& more);
    // Multiplies all counts. ArgumentException for less than 1.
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

// What a player owns. Give and Take push the changed stacks to the client, and raise GoodsGained and
// GoodsSpent. Stacks whose time is over do not count.
namespace Bags {

// Is added to the role, not to the bag.
using Kavra::Data::Items::kExperience;

using Kavra::Data::ItemSourceEnum;
using Stack = Kavra::Data::Info::ItemSnap;

std::int64_t Count(const Player& player, std::int32_t item);
bool Has(const Player& player, const Goods& goods);
// Takes all of these goods. False, and nothing is taken, when something is missing.
[[nodiscard]] bool Take(Player& player, const Goods& goods, ItemSourceEnum source);
// Sources up to 500 let the client show a window with the goods. Some gifts are opened at once, and what
// finds no place in the bag comes as a letter. OverflowException, and nothing is given, when a sum does not
// fit into 64 bits.
void Give(Player& player, const Goods& goods, ItemSourceEnum source);
// Takes the price and gives the goods. False, and nothing changes, when the player cannot pay.
[[nodiscard]] bool Trade(Player& player, const Goods& price, ItemSourceEnum spent, const Goods& goods,
                         ItemSourceEnum gained);

// ---- Single stacks

// Null for an unknown uuid, and for a stack whose time is over.
Ref<Stack> Find(const Player& player, const Text& uuid);
// Stacks, and how much to take of each; no more than it has.
using Pieces = std::vector<std::pair<Ref<Stack>, std::int64_t>>;
void Take(Player& player, const Pieces& pieces, ItemSourceEnum source);
// Removes the mark of new items.
void MarkAsSeen(Player& player, const std::set<std::int32_t>& items);
void ThrowAwayWhatIsOver(Player& player);

}  // namespace Bags

}  // namespace Gate::Server
