#pragma once

#include <memory>

#include "platform/lockstep/run/Game.h"
#include "simulation/headless/MatchSetup.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/obstacles/RulesDefinition.h"

namespace Simulation {

// A round of bots that is played tick by tick, to see what happens on a course. People can take part, too;
// their numbers count from 0.
class BotRound {
public:
    // `assets` must outlive this object. `passing` is how many pass the round; 0 stands for half of all. With
    // a `challenge`, the round ends as soon as the first person has done it, or can no longer do it.
    BotRound(const Lockstep::AssetDatabase& assets, const Course& course, int bots, int people = 0,
             int seed = 7, int passing = 0, const std::shared_ptr<GMainTaskConfig>& challenge = nullptr);

    // Sets what a person does from the next tick on.
    void SetInput(int person, const Input& input);

    void Tick() { Tick(events_); }
    // Plays a tick and delivers its events.
    void Tick(const Lockstep::ViewEvents& events);
    static constexpr int TicksPerSecond = 30;

    Lockstep::Game& Game() { return *game_; }
    Simulation::Frame& Frame() { return static_cast<Simulation::Frame&>(game_->Frame()); }

private:
    const RulesDefinition definition_{"."};
    const Lockstep::LogSink log_ = [](Lockstep::LogLevel, std::string_view) {};
    Lockstep::ViewEvents events_{log_};
    std::unique_ptr<Lockstep::Game> game_;
    Lockstep::ConfirmedTick tick_;  // the next one
};

}  // namespace Simulation
