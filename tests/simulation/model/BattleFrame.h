#pragma once

#include "simulation/model/frame/BattleDefinition.h"
#include "simulation/model/frame/Frame.h"

namespace Simulation::Testing {

// The frame of a battle on its own, without anybody who runs it.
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
    BattleDefinition Game{"."};
    Lockstep::SystemList Systems;
    Lockstep::AssetDatabase Assets;
    Lockstep::SimulationConfig Simulation;
    Lockstep::EventPool Events;
    std::unique_ptr<Frame> Made;
};

}  // namespace Simulation::Testing
