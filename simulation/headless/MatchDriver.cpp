/*
 * Decides before each tick whether the local players have to enter a round, and starts the next
 * round once the present one is over. Join derives from the frame which round they were in last;
 * Update compares that with the frame's round, announces a new one if they are equal, and sends
 * the players' data. Ranking reads the standings from the frame alone.
 */
#include "simulation/headless/MatchDriver.h"

#include <algorithm>

#include "simulation/rules/match/RoundSetup.h"

namespace Simulation {
namespace {

const Frame& FrameOf(const Lockstep::Game& game) {
    return static_cast<const Frame&>(*game.VerifiedFrame());
}

}  // namespace

void MatchDriver::Join(const Lockstep::Game& game) {
    const Frame& frame = FrameOf(game);
    const std::vector<int>& players = game.LocalPlayers();
    // A player whom the frame knows has been in its round before.
    entered_ = frame.RuntimeConfig().RoundCount;
    // Unknown players count as one round behind. In round 0, entered_ becomes -1, so Update sends
    // their data for that round instead of opening round 1.
    if (!players.empty() && !frame.GetPlayerData(players[0])) --entered_;
    waitsForIt_ = isOver_ = false;
}

void MatchDriver::Update(Lockstep::Game& game) {
    const Frame& frame = FrameOf(game);
    const bool isPlayed = frame.Global().State != EGameplayState::None;
    if (isPlayed) waitsForIt_ = false;
    const int round = frame.RuntimeConfig().RoundCount;
    // After an announcement, the state may still be None for some ticks. Without waitsForIt_, each
    // of them would announce the round again.
    if (isOver_ || waitsForIt_ || (isPlayed && entered_ == round)) return;

    std::vector<RuntimePlayer> players;
    for (const int number : game.LocalPlayers()) players.push_back(players_(number));
    // Equal numbers mean that the round the players were in has ended. Otherwise they only join
    // the one that the frame already has.
    if (entered_ == round) {
        std::optional<RuntimeConfig> next = rounds_(round + 1);
        isOver_ = !next;
        if (isOver_) return;
        const std::vector<std::int32_t> passed = frame.Global().GetPassPlayer(frame);
        next->RoundCount = round + 1;
        next->PlayerCount = static_cast<std::uint8_t>(passed.size());
        next->AIPlayers = BotsOfNextRound(frame, next->PlayerCount);
        // Players who are out only look on, without a character: somebody has to open a round of bots.
        for (RuntimePlayer& player : players)
            if (std::ranges::find(passed, player.UserID) == passed.end()) player.PlayerPrototype = {};
        game.BeginRound(*next);
    }
    entered_ = frame.AnnouncedRound();
    waitsForIt_ = true;
    for (std::size_t i = 0; i < players.size(); ++i) game.SendPlayerData(game.LocalPlayers()[i], players[i]);
}

std::vector<int> MatchDriver::Ranking(const Frame& frame) {
    struct Standing {
        int RoundsPassed;
        int Rank;
        int User;
    };
    std::vector<Standing> standings;
    for (const auto [user, data] : frame.Heap().Resolve(frame.Global().playerRank)) {
        const auto ranks = frame.Heap().Resolve(data.rankList);
        // The last entry belongs to the latest round, so the list must hold at least one.
        standings.push_back({data.maxRound + 1, ranks[ranks.Count() - 1], user});
    }
    std::ranges::sort(standings, [](const Standing& one, const Standing& other) {
        // The minus puts more rounds first, while rank and user id rise: 2 rounds with rank 3 beat
        // 1 round with rank 1. The user id settles ties, so the order is the same everywhere.
        return std::tuple(-one.RoundsPassed, one.Rank, one.User) <
               std::tuple(-other.RoundsPassed, other.Rank, other.User);
    });
    std::vector<int> users;
    for (const Standing& standing : standings) users.push_back(standing.User);
    return users;
}

}  // namespace Simulation
