#pragma once

#include <functional>
#include <vector>

#include "framework/core/collections/ArrayND.h"
#include "gate/server/Player.h"
#include "protocol/data/GameEnums.schema.h"
#include "protocol/messages/rank/Rankings.schema.h"
#include "tables/sheets/GameDataManager.h"

// Rankings of players. A board is made anew for each request, from the records of the players.
namespace Gate::Server::Boards {

using Rows = Ref<Varnis::Array<Ref<Kavra::Data::Info::RankPersonInfo>>>;

// What a board ranks by, and in which direction.
struct Score {
    // 0 keeps the player off the board.
    std::function<std::int64_t(const Player&)> Of;
    bool IsLowBest = false;

    explicit operator bool() const { return Of != nullptr; }
};

// Empty for an unknown type.
Score ByType(const Lobby& lobby, Kavra::Data::Info::RankingType type);
// Ranks by the best time on a map, in milliseconds.
Score ByTime(std::int32_t mapId);
// Ranks by the points of a grand prix.
Score ByCup(const Kavra::Data::Table::Data::PrixGame& cup);

// The best `places` of these players, from the first one on. With equal scores they keep their order.
Rows Make(const std::vector<Player*>& players, const Score& score, std::size_t places);

}  // namespace Gate::Server::Boards
