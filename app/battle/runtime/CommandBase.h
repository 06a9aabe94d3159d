#pragma once

#include "platform/lockstep/commands/CommandBase.h"

namespace Fight {

// Sends commands of the local player to the rules. All clients execute a command in the same tick.
class CommandBase {
public:
    // Does nothing when no local player is in a match.
    void Send(Lockstep::CommandBase& command);

    // Writes a line into the log of each client, to test that commands arrive.
    void SendCommandTest();
    // Two of these commands, sent as one.
    void SendCommandMutilTest();
};

}  // namespace Fight
