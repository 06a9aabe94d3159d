#pragma once

#include <cstdint>

#include "gate/server/Goods.h"
#include "protocol/data/GameEnums.schema.h"
#include "tables/sheets/GameDataManager.h"

// What races are worth, by the tables.
namespace Gate::Server::Seasons {

// In seconds. Nobody gets to the end of a course, or out of the race, any faster.
constexpr std::int32_t kShortestGame = 5;

// The id of the season that goes on now, or of the nearest one that has a row.
std::int32_t Current(const Lobby& lobby);

// Nothing for a rank or a mode without a reward. Teams count in a grand prix, whose cup they tell.
Goods Prize(const Lobby& lobby, Kavra::Data::Info::GameMode mode, std::int32_t rank,
            std::int32_t teamTemplate = 0);

// What a place in a ranked race brings, which can be less than nothing. Nobody falls below 0.
void AddPoints(Player& player, std::int32_t points);

// The row of the sheet Segment for what the player has run up.
Ref<const Kavra::Data::Table::Data::Segment> SegmentOf(const Player& player);

// The most that he has ever had.
std::int32_t MostPoints(const Player& player);

// Sends the player what he has done in races, when some of it has changed.
void PushProfile(const Player& player);

}  // namespace Gate::Server::Seasons
