#pragma once

#include <map>
#include <memory>
#include <string_view>
#include <utility>

#include "platform/lockstep/commands/CommandBase.h"
#include "simulation/model/Characters.schema.h"

namespace Simulation {

// What a player does from some tick on.
struct ScriptedInput {
    Simulation::Input Input;
    std::shared_ptr<Lockstep::CompoundCommand> Commands;  // for that tick alone; null for none
};

// What the players of a battle do, as text: a line each time that one of them does something else.
//
//     # tick  player  stick   buttons and commands
//     1       0       0 1
//     30      0       -0.5 1  Jump Rush
//     31      0       -0.5 1  CommandTest 1.5
//
// The stick goes sideways and forward, each from -1 to 1. The stick and the buttons hold until the player's
// next line.
class InputScript {
public:
    InputScript() = default;
    // Raises FormatException with `file` and line.
    InputScript(std::string_view file, std::string_view text);

    // Players count from 0, so this is the highest number in the script plus 1.
    int PlayerCount() const noexcept { return playerCount_; }
    int LastTick() const noexcept { return inputs_.empty() ? 0 : inputs_.rbegin()->first.first; }
    // Null when the player goes on as before.
    const ScriptedInput* Find(int tick, int player) const noexcept;

private:
    std::map<std::pair<int, int>, ScriptedInput> inputs_;  // by tick and player
    int playerCount_ = 0;
};

}  // namespace Simulation
