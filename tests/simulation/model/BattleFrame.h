#pragma once

#include "platform/lockstep/systems/BuiltInSystems.h"
#include "simulation/model/frame/BattleDefinition.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/model/frame/ObstacleHooks.h"
#include "simulation/model/systems/Systems.h"

namespace Simulation::Testing {

// A battle without rules.
struct BareBattle : BattleDefinition {
    using BattleDefinition::BattleDefinition;
    Lockstep::SystemList CreateSystems(const Lockstep::RuntimeConfigBase&,
                                       const Lockstep::SimulationConfig&) const override {
        std::vector<std::unique_ptr<Lockstep::SystemBase>> systems;
        systems.push_back(std::make_unique<Lockstep::EntityPrototypeSystem>());
        systems.push_back(std::make_unique<GameSystem>());
        return Lockstep::SystemList(std::move(systems));
    }
    const ObstacleHooks& Obstacles() const override { return Hooks; }

    ObstacleHooks Hooks;
};

// The frame of a battle, without a game that runs it.
struct BattleFrame {
    explicit BattleFrame(std::vector<std::unique_ptr<Lockstep::SystemBase>> systems = {},
                         const RuntimeConfig& config = {})
        : Systems(std::move(systems)) {
        Simulation.EntityCapacity = 64;
        Made = std::make_unique<Frame>(
            Lockstep::FrameContext{Game, Systems, Assets, Simulation, nullptr, 30, Log, Events, nullptr},
            config);
    }
    Frame& operator*() const { return *Made; }
    Frame* operator->() const { return Made.get(); }

    std::vector<std::string> Lines;
    Lockstep::LogSink Log = [this](Lockstep::LogLevel, std::string_view line) { Lines.emplace_back(line); };
    BareBattle Game{"."};
    Lockstep::SystemList Systems;
    Lockstep::AssetDatabase Assets;
    Lockstep::SimulationConfig Simulation;
    Lockstep::EventPool Events;
    std::unique_ptr<Frame> Made;
};

}  // namespace Simulation::Testing
