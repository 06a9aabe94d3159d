#pragma once

#include "platform/lockstep/commands/CommandBase.h"
#include "platform/lockstep/frame/FrameBase.h"

namespace Simulation {

// A command for developers, to see whether commands arrive.
class CommandTest : public Lockstep::CommandBase {
public:
    Lockstep::Fixed testFP;

    void Serialize(Lockstep::BitStream& stream) override { stream.Serialize(testFP); }
    void Execute(Lockstep::FrameBase& frame, Lockstep::EntityRef) override {
        frame.Log(Lockstep::LogLevel::Debug, "CommandTest " + std::to_string(testFP.ToFloat()));
    }
};

}  // namespace Simulation
