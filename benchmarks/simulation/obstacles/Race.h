#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/lockstep/run/Game.h"
#include "simulation/model/frame/Frame.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/obstacles/RulesDefinition.h"

namespace Simulation {

// A race of bots on one of the maps in data/battle/Map.
class Race {
public:
    using Change = std::function<void(Lockstep::MapAsset&)>;
    using Furnish = std::function<void(Frame&)>;

    // `change` may alter the map before the race, and `furnish` the frame before the rules run.
    Race(const std::string& map, int bots, const Change& change, const Furnish& furnish = {});
    // A race with more than 200 obstacles of all kinds, on fairgrounds side by side. The bots run on the
    // first one.
    static Race OnFairgrounds(int bots);

    Frame& TheFrame() { return static_cast<Frame&>(Game->Frame()); }
    void Tick() {
        Game->Simulate({});
        DropEvents();
    }
    void DropEvents() {
        const bool ended = false;
        Game->DeliverEvents(Events, ended);
    }

    Lockstep::AssetDatabase Assets = LoadBattleData("data/battle");
    const RulesDefinition Definition{"."};
    const Lockstep::LogSink Log = [](Lockstep::LogLevel, std::string_view) {};
    Lockstep::ViewEvents Events{Log};
    std::unique_ptr<Lockstep::Game> Game;
    std::vector<std::uint8_t> Start;  // a snapshot of the moment at which all run
};

}  // namespace Simulation
