#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "platform/lockstep/run/Game.h"
#include "simulation/model/frame/Frame.h"

namespace Simulation {

// Takes the players of a client from round to round, as a battle session does. While no round is played, it
// announces the next one, and brings in its players. Those who have not passed only look on. The bots that
// have passed play on.
//
// The driver finds all that it needs in the frame. So several clients agree on each round, and a client that
// comes later, or goes on from a snapshot, knows what comes next.
class MatchDriver {
public:
    // Gives the configuration of a round, counted from 0; nothing when the match is over. For later rounds,
    // the driver fills in RoundCount, PlayerCount and AIPlayers.
    using RoundSource = std::function<std::optional<RuntimeConfig>(int round)>;
    // Gives what the player with this number brings along.
    using PlayerSource = std::function<RuntimePlayer(int number)>;

    MatchDriver(RoundSource rounds, PlayerSource players)
        : rounds_(std::move(rounds)), players_(std::move(players)) {}

    // To be called when a run has started.
    void Join(const Lockstep::Game& game);
    // To be called before each tick.
    void Update(Lockstep::Game& game);
    bool IsOver() const noexcept { return isOver_; }

    // The user ids of all who have taken part so far, the best first. Of those who have passed equally many
    // rounds, the ones with the better rank in their last round come first.
    static std::vector<int> Ranking(const Frame& frame);

    // In seconds. Some types of levels have no end as long as nobody is better than the others.
    static constexpr int LongestRound = 600;

private:
    const RoundSource rounds_;
    const PlayerSource players_;
    int entered_ = -1;         // the last round that the players came into
    bool waitsForIt_ = false;  // until that round begins
    bool isOver_ = false;
};

}  // namespace Simulation
