#pragma once

#include <cstdint>

#include "gate/server/Goods.h"
#include "protocol/data/GameEnums.schema.h"
#include "tables/sheets/GameDataManager.h"

// The seasons, and what races bring, by the tables.
namespace Gate::Server::Seasons {

// In seconds. Nobody can reach the finish, or leave a race, in less time.
constexpr std::int32_t kShortestGame = 5;

// The id of the season that has begun last; of the first one when none has begun yet.
std::int32_t Current(const Lobby& lobby);

// Empty for a rank or a mode without a reward. `teamTemplate` only counts in a grand prix, where it tells the
// cup.
Goods Prize(const Lobby& lobby, Kavra::Data::Info::GameMode mode, std::int32_t rank,
            std::int32_t teamTemplate = 0);

// Adds the points of a ranked race, which can be below 0. The sum never gets below 0.
void AddPoints(Player& player, std::int32_t points);

// The row of the sheet Segment for the player's points.
Ref<const Kavra::Data::Table::Data::Segment> SegmentOf(const Player& player);

// The most points that the player has ever had.
std::int32_t MostPoints(const Player& player);

// Sends the player his record of races. To be called when it has changed.
void PushProfile(const Player& player);

}  // namespace Gate::Server::Seasons
