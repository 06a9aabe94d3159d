#pragma once

#include "platform/lockstep/systems/BuiltInSignals.h"
#include "simulation/model/frame/BattleDefinition.h"

// Stands in for the rules of a battle until there are any. This file and its source can go then, and
// BattleDefinition takes the place of SampleDefinition.
namespace Simulation {

// Each player gets a character, which walks where the stick points and jumps. A round begins with the first
// player and ends after RuntimeConfig::MaxTime.
class SampleSystem : public Lockstep::SystemBase, public Lockstep::ISignalOnPlayerDataSet {
public:
    void OnPlayerDataSet(Lockstep::FrameBase& frame, int player) override;
    void Update(Lockstep::FrameBase& frame) override;
};

class SampleDefinition : public BattleDefinition {
public:
    using BattleDefinition::BattleDefinition;
    Lockstep::SystemList CreateSystems(const Lockstep::RuntimeConfigBase& config,
                                       const Lockstep::SimulationConfig& simulation) const override;
};

}  // namespace Simulation
