#pragma once

#include <memory>
#include <string>

#include "platform/lockstep/run/Runner.h"
#include "simulation/model/frame/RuntimeConfig.h"

namespace Fight {

// What the next run starts with. The session fills it before each round.
struct FightInfo {
    // StartData puts the same object into StartParams.
    std::shared_ptr<Simulation::RuntimeConfig> RuntimeConfig = std::make_shared<Simulation::RuntimeConfig>();
    Simulation::RuntimePlayer RuntimePlayer;
    Lockstep::StartParameters StartParams;
    std::string ClientID;
    std::shared_ptr<Simulation::GMainTaskConfig> maiTaskConfig;  // null for no tasks

    void Refresh() { maiTaskConfig = nullptr; }
};

}  // namespace Fight
