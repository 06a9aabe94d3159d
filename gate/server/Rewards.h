#pragma once

#include <cstdint>

#include "gate/server/Goods.h"
#include "tables/sheets/GoodsRows.schema.h"

// What the sheets Reward and Drop hold.
namespace Gate::Server::Rewards {

// Nothing for an id without a row.
Goods Of(const Lobby& lobby, std::int32_t rewardId);
// False, and nothing is given, when there is no such reward, or when it has a flag and was given before.
bool Give(Player& player, std::int32_t rewardId, Kavra::Data::ItemSourceEnum source);

// What comes out this time, by chance; a drop that leads back to itself is opened once. Sex is 0 for female
// and 1 for male; others get nothing of what is for one of them.
Goods Draw(Lobby& lobby, std::int32_t dropId, std::int32_t sex);
// The same for a player, whose clothes are for the outfit that he wears. The wardrobe changes its sex, and
// not that of the role.
Goods Draw(const Player& player, std::int32_t dropId);
std::int32_t SexOf(const Player& player);

// Gifts have something inside, by chance or always the same.
bool IsGift(const Kavra::Data::Table::Data::ItemInfo& item);
// What comes out of so many of them for this player.
Goods Inside(const Player& player, const Kavra::Data::Table::Data::ItemInfo& gift, std::int64_t count);

}  // namespace Gate::Server::Rewards
