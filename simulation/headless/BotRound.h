#pragma once

#include <memory>

#include "platform/lockstep/run/Game.h"
#include "simulation/headless/MatchSetup.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/obstacles/RulesDefinition.h"

namespace Simulation {

// A round of bots alone, tick by tick, for whoever wants to see what happens on a course.
class BotRound {
public:
    // `assets` must stay for as long as this object. `change` may set more of the configuration.
    BotRound(const Lockstep::AssetDatabase& assets, const Lockstep::AssetBase& map, LevelType type, int bots,
             const std::function<void(RuntimeConfig&)>& change = {});

    void Tick();
    // From 1 on, at so many ticks in a second.
    void Run(double seconds);
    static constexpr int TicksPerSecond = 30;

    Simulation::Frame& Frame() { return static_cast<Simulation::Frame&>(game_->Frame()); }

private:
    const RulesDefinition definition_{"."};
    const Lockstep::LogSink log_ = [](Lockstep::LogLevel, std::string_view) {};
    Lockstep::ViewEvents events_{log_};
    std::unique_ptr<Lockstep::Game> game_;
};

}  // namespace Simulation
