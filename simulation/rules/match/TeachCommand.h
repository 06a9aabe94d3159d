#pragma once

#include "platform/lockstep/commands/CommandBase.h"
#include "simulation/rules/match/TeachRules.h"

namespace Simulation {

// The player has read what the tutorial had to say.
class CommandTeach_NextStep : public Lockstep::CommandBase {
public:
    void Serialize(Lockstep::BitStream&) override {}
    void Execute(Lockstep::FrameBase& frame, Lockstep::EntityRef) override {
        if (Teach* const teach = frame.TryGetSingleton<Teach>())
            TeachRules::NextStep(static_cast<Frame&>(frame), *teach);
    }
};

}  // namespace Simulation
