#pragma once

#include <cstdint>

#include "gate/server/Goods.h"
#include "tables/sheets/GoodsRows.schema.h"

// What the sheets Reward and Drop hold.
namespace Gate::Server::Rewards {

// Empty for an id without a row.
Goods Of(const Lobby& lobby, std::int32_t rewardId);
// Gives a reward, with what the player's skills add. False, and nothing is given, for an unknown reward, and
// for one with a flag that was given before.
bool Give(Player& player, std::int32_t rewardId, Kavra::Data::ItemSourceEnum source);

// Draws the goods of a drop by chance. A drop that contains itself is opened once. `sex` is 0 for female and
// 1 for male; with any other number, drops for one of them give nothing.
Goods Draw(Lobby& lobby, std::int32_t dropId, std::int32_t sex);
// The same for a player, with clothes for the outfit that he wears.
Goods Draw(const Player& player, std::int32_t dropId);
// The sex of the outfit that the player wears: 0 for female and 1 for male. The wardrobe can change it, and
// not that of the role.
std::int32_t SexOf(const Player& player);

// Whether there is something inside the item, by chance or always the same.
bool IsGift(const Kavra::Data::Table::Data::ItemInfo& item);
// What this player gets out of so many gifts.
Goods Inside(const Player& player, const Kavra::Data::Table::Data::ItemInfo& gift, std::int64_t count);

}  // namespace Gate::Server::Rewards
