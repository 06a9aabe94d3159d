#pragma once

#include "platform/engine/WaitInstruction.h"

namespace Global::Common {

// Ends the wait in the update of the next frame.
class WaitForUpdate final : public Engine::WaitInstruction {
public:
    bool KeepWaiting(const Elapsed&) override { return false; }
};

}  // namespace Global::Common
