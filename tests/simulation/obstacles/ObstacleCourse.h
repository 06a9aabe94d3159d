#pragma once

#include "platform/lockstep/entities/BuiltInComponents.h"
#include "simulation/model/assets/Map.h"
#include "simulation/rules/match/FightRules.h"
#include "tests/simulation/rules/characters/TestCourse.h"

namespace Simulation::Testing {

// A race on one of the maps in data/battle/Map, with all rules. It has begun, and does not end by itself.
class ObstacleCourse : public TestCourse {
public:
    explicit ObstacleCourse(const std::string& map, int ticksPerSecond = 30,
                            const std::string& folder = "Obstacles")
        : TestCourse(folder + '/' + map, ticksPerSecond) {
        Systems = Game.CreateSystems(Config, Simulation);
        Begin();
        Made->InitializeSystems();
        FightRules::OnPlayerConnected(*Made, Made->fight());
        Tick();
    }
    // Ends the round, which leaves an empty course.
    void EndRound() {
        Made->RuntimeConfig().isNormal = true;
        FightRules::SetState(*Made, Made->fight(), EGameplayState::Finished);
        Made->fight().StateTime = FightRules::FinishedTime;
        Tick();
        Made->RuntimeConfig().isNormal = false;
    }
    // Begins the next round on the same map. A spectator opens it.
    void BeginRound() {
        TakeEvents();
        ++Config.RoundCount;
        Made->BeginTick();
        Made->TakeRound(Config);
        Made->SetPlayerData(0, RuntimePlayer::ToByteArray({}));
        Made->Update();
    }
    // Finds an entity by its name in the map.
    EntityRef Find(std::string_view name) const {
        const auto& names = dynamic_cast<const Map&>(*Made->Map()).Names;
        for (const auto [entity, link] : Made->Walk<Lockstep::MapEntityLink>())
            if (names[link->MapEntity] == name) return entity;
        throw std::invalid_argument("the map has no " + std::string(name));
    }
};

}  // namespace Simulation::Testing
