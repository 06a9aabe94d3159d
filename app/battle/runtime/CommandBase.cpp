/*
 * Hands commands to the game that is current at the moment of the call, in the name of its first
 * local player.
 */
#include "app/battle/runtime/CommandBase.h"

#include "app/battle/runtime/FightBase.h"
#include "simulation/model/systems/Commands.h"

namespace Fight {

void CommandBase::Send(Lockstep::CommandBase& command) {
    Lockstep::Game* const game = FightBase::Game();
    if (game && !game->LocalPlayers().empty()) game->SendCommand(game->LocalPlayers().front(), command);
}

void CommandBase::SendCommandTest() {
    Simulation::CommandTest test;
    Send(test);
}

void CommandBase::SendCommandMutilTest() {
    Lockstep::CompoundCommand both;
    // The values 1 and 2 go in this order into one compound command, which owns both parts.
    for (const int value : {1, 2}) {
        auto test = std::make_unique<Simulation::CommandTest>();
        test->testFP = value;
        both.Commands.push_back(std::move(test));
    }
    Send(both);
}

}  // namespace Fight
