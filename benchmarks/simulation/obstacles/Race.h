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

    // `change` may build the map over before, and `furnish` the frame before the rules see it.
    Race(const std::string& map, int bots, const Change& change, const Furnish& furnish = {});
    // With all kinds of obstacles, more than 200 in all: fairgrounds side by side. The bots run on the first.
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
    std::vector<std::uint8_t> Start;  // everybody runs
};

}  // namespace Simulation
