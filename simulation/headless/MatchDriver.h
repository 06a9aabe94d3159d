#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "platform/lockstep/run/Game.h"
#include "simulation/model/frame/Frame.h"

namespace Simulation {

// Takes the players of a client from round to round, as its battle session does: while no round is played, it
// announces the next one and brings those of its players in who passed. The bots that passed play on.
//
// It finds all that it needs in the frame. So several clients agree on each round, and one that comes later,
// or goes on from a snapshot, knows what comes next.
class MatchDriver {
public:
    // The configuration of a round, from 0 on; none when the match is over. PlayerCount and AIPlayers of the
    // later ones are filled in here.
    using RoundSource = std::function<std::optional<RuntimeConfig>(int round)>;
    // What the player with this number brings along.
    using PlayerSource = std::function<RuntimePlayer(int number)>;

    MatchDriver(RoundSource rounds, PlayerSource players)
        : rounds_(std::move(rounds)), players_(std::move(players)) {}

    // When a run has started.
    void Join(const Lockstep::Game& game);
    // Before each tick.
    void Update(Lockstep::Game& game);
    bool IsOver() const noexcept { return isOver_; }

    // All who took part so far, by user id. The best come first: those who passed more rounds, or else were
    // better in the round that they did not pass.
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
