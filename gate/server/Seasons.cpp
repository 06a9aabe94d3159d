/*
 * Answers questions about seasons, prizes and points from the tables and the player's records. The
 * state that most of it shares is segmentScore: AddPoints changes it, SegmentOf and MostPoints
 * read it, and PushProfile sends the record that holds it. AddPoints does not push that record
 * itself.
 */
#include "gate/server/Seasons.h"

#include <algorithm>
#include <utility>

#include "gate/server/Lobby.h"
#include "gate/server/News.h"
#include "gate/server/Profiles.schema.h"
#include "gate/server/Rewards.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tables/sheets/RaceReward.h"

using namespace Varnis;

namespace Gate::Server::Seasons {

std::int32_t Current(const Lobby& lobby) {
    std::int32_t current = 0;
    // The first row is taken even if it has not begun, and each later row that has begun replaces
    // it, so the order of the table decides. The empty end leaves the season open.
    for (const auto& [id, season] : lobby.Tables().SeasonTemplate)
        if (current == 0 || lobby.Clock.IsBetween(season->StartTime.View(), "")) current = id;
    return current;
}

Goods Prize(const Lobby& lobby, Kavra::Data::Info::GameMode mode, std::int32_t rank,
            std::int32_t teamTemplate) {
    const auto reward = Kavra::Data::RaceReward(lobby.Tables(), mode, teamTemplate, rank);
    return reward == nullptr ? Goods() : Rewards::Of(lobby, reward->id);
}

void AddPoints(Player& player, std::int32_t points) {
    // A reference into the player's record. At a score of 20, points of -30 leave 0, not -10.
    std::int32_t& score = player.Get<Kavra::Data::Proto::QuenRaceInfo>().segmentScore;
    if (std::exchange(score, std::max(0, score + points)) != score)
        player.Lobby().On<ScoreChanged>()(player, ScoreChanged{});
}

Ref<const Kavra::Data::Table::Data::Segment> SegmentOf(const Player& player) {
    return player.Lobby().Tables().GetSegment(player.Look<Kavra::Data::Proto::QuenRaceInfo>().segmentScore);
}

std::int32_t MostPoints(const Player& player) {
    // Starts from the current score, which also covers a player without statistics of any season.
    std::int32_t most = player.Look<Kavra::Data::Proto::QuenRaceInfo>().segmentScore;
    for (const Ref<SeasonStatistics>& season : player.Look<Statistics>().Seasons->Values())
        most = std::max(most, season->MaxSegmentScore);
    return most;
}

void PushProfile(const Player& player) {
    auto update = MakeRef<Kavra::Data::Proto::LCRaceInfoUpdate>();
    update->RaceInfo = player.Share<Kavra::Data::Proto::QuenRaceInfo>();
    player.Push(update);
}

}  // namespace Gate::Server::Seasons
