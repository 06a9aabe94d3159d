#pragma once

namespace Fight {

// Tries the way of commands, which the rules only count.
class CommandBase {
public:
    void SendCommandTest();
    // Two in one.
    void SendCommandMutilTest();
};

}  // namespace Fight
