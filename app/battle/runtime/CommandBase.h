#pragma once

#include "platform/lockstep/commands/CommandBase.h"

namespace Fight {

// Tells the rules, on all clients, what the local player wants done once.
class CommandBase {
public:
    // Nothing happens when nobody plays here.
    void Send(Lockstep::CommandBase& command);

    // To see whether commands arrive.
    void SendCommandTest();
    // Two in one.
    void SendCommandMutilTest();
};

}  // namespace Fight
