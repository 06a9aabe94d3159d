#pragma once

#include "platform/engine/WaitInstruction.h"

namespace Global::Common {

// Never asks to keep waiting, so that whoever waits for it goes on in the next frame's update.
class WaitForUpdate final : public Engine::WaitInstruction {
public:
    bool KeepWaiting(const Elapsed&) override { return false; }
};

}  // namespace Global::Common
