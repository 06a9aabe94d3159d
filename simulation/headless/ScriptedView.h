#pragma once

#include <ostream>
#include <string_view>
#include <vector>

#include "platform/lockstep/run/Runner.h"
#include "simulation/headless/InputScript.h"
#include "simulation/headless/MatchDriver.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/obstacles/RulesDefinition.h"

namespace Simulation {

// Takes the place of the view in a battle without a screen. It brings the players of this client into each
// round, gives them the inputs of a script, and writes a line for each event and each message of the log:
//
//     31 EventPlayerJump PlayerRef: 0
//     32 Warning: player 1 sent a command that nobody knows
//     900 Result: user 502, rank 1, passed
//
// Without a player in the script, this client looks on, and Rules::AIPlayers play alone.
//
// A run that goes on from a snapshot plays as if it had never been interrupted, since the view finds all that
// it needs in the frame.
class ScriptedView {
public:
    using Maps = std::vector<Lockstep::AssetRef<Lockstep::MapAsset>>;

    // The rounds are played on `maps` in turn, without an end. The other arguments have to outlive the view.
    ScriptedView(const Lockstep::AssetDatabase& assets, Maps maps, const InputScript& script,
                 std::ostream& lines);

    // Parameters of a new match. They can be changed before a run starts with them.
    Lockstep::StartParameters Parameters() const;
    // What each round starts from, except for its map and for the players who are still in the match.
    RuntimeConfig Rules;
    // The user id of the first bot. It is higher than the ids of all players.
    static constexpr int FirstBot = 501;
    void AddBots(int count);

    // Null before the start of a run and after its end.
    const Frame* VerifiedFrame() const;

private:
    RuntimeConfig ConfigOf(int round) const;
    RuntimePlayer PlayerOf(int number) const;
    void WriteResults();
    void Write(std::string_view line);

    const Lockstep::AssetDatabase& assets_;
    const Maps maps_;
    const InputScript& script_;
    std::ostream& lines_;
    Lockstep::Game* game_ = nullptr;
    MatchDriver driver_;
    RulesDefinition definition_{"."};

public:
    Lockstep::Runners Runs;
};

}  // namespace Simulation
