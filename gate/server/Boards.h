#pragma once

#include <functional>
#include <vector>

#include "framework/core/collections/ArrayND.h"
#include "gate/server/Player.h"
#include "protocol/data/GameEnums.schema.h"
#include "protocol/messages/rank/Rankings.schema.h"
#include "tables/sheets/GameDataManager.h"

// Who is the best at something. Boards are made when somebody asks, of what the server knows of each player.
namespace Gate::Server::Boards {

using Rows = Ref<Varnis::Array<Ref<Kavra::Data::Info::RankPersonInfo>>>;

// What somebody is measured by, and which way.
struct Score {
    // 0 keeps him off the board.
    std::function<std::int64_t(const Player&)> Of;
    bool IsLowBest = false;

    explicit operator bool() const { return Of != nullptr; }
};

// Empty for a number that is none of the types.
Score ByType(const Lobby& lobby, Kavra::Data::Info::RankingType type);
// By the best time of a map, in milliseconds.
Score ByTime(std::int32_t mapId);
// By the points of a grand prix.
Score ByCup(const Kavra::Data::Table::Data::PrixGame& cup);

// From the best one on; who began earlier stands before his equals.
Rows Make(const std::vector<Player*>& players, const Score& score, std::size_t places);

}  // namespace Gate::Server::Boards
