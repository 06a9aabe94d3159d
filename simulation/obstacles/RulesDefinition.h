#pragma once

#include "simulation/model/frame/BattleDefinition.h"

namespace Simulation {

// A battle with all its rules.
class RulesDefinition : public BattleDefinition {
public:
    using BattleDefinition::BattleDefinition;
    // The systems in the order in which they run and are sent signals. Also sets up ObjectLayer.
    Lockstep::SystemList CreateSystems(const Lockstep::RuntimeConfigBase& config,
                                       const Lockstep::SimulationConfig& simulation) const override;
    const ObstacleHooks& Obstacles() const override;
    void AddCommands(Lockstep::CommandFactory& commands) const override;
};

}  // namespace Simulation
