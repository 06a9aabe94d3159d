#pragma once

#include "simulation/model/systems/Systems.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/obstacles/ItemSystem.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/FightRules.h"
#include "simulation/rules/match/GTaskRules.h"
#include "simulation/rules/match/MatchSystems.h"
#include "simulation/rules/match/TeachRules.h"
#include "tests/simulation/model/BattleFrame.h"

namespace Simulation::Testing {

// A match whose characters stay where they are put, on a course with 4 places to start from and one end.
struct MatchFrame : BattleFrame {
    MatchFrame() : BattleFrame(MakeSystems()) {
        Assets = LoadBattleData("data/battle");
        auto course = std::make_shared<MapSetting>();
        course->endGrounps.resize(1);
        course->endGrounps[0].cheerPoints.resize(2);
        course->startGrounps.resize(1);
        course->startGrounps[0].col = 4;
        for (int i = 0; i < 4; ++i) course->startGrounps[0].startPoints.push_back({{i + 1, 0, 0}, 90});
        Course = course.get();
        Config().MapSetting.Id = Assets.Add(course, "course");
        Config().isNormal = true;
        Config().PlayerCount = 32;
        Config().LevelType = LevelType::Speed;
        Config().GameMode = GameMode::CommonMatch;
        Runner.PlayerPrototype.Id =
            FindBattleAsset(Assets, "Character/PlayerCharacter|EntityPrototype")->Guid;
        Runner.PlayerType = static_cast<std::int32_t>(EPlayerType::Player);
        Made->InitializeSystems();
    }

    RuntimeConfig& Config() const { return Made->RuntimeConfig(); }
    Simulation::Fight& Fight() const { return Made->fight(); }
    _globals_& Global() const { return Made->Global(); }

    void Tick(int count = 1) {
        for (; count > 0; --count) {
            Made->BeginTick();
            Made->Update();
        }
    }
    // Lets a player join, in a tick of its own. The user ids are 101 and on.
    Lockstep::EntityRef Join(int player, int userId) {
        Runner.UserID = userId;
        Made->BeginTick();
        Made->SetPlayerData(player, RuntimePlayer::ToByteArray(Runner));
        Made->Update();
        for (const auto [entity, role] : Made->Walk<Simulation::Role>())
            if (role->UUID == userId) return entity;
        return {};
    }
    // `count` characters in a race that has just begun, the last one next to the finish.
    std::vector<Lockstep::EntityRef> Race(int count) {
        std::vector<Lockstep::EntityRef> characters;
        for (int i = 0; i < count; ++i) characters.push_back(Join(i, 101 + i));
        for (int i = 0; i < count; ++i)
            Made->Get<Lockstep::Transform3D>(characters[i]).Position = {count - i, 0, 0};
        while (Fight().State != EGameplayState::InProgress) Tick();
        return characters;
    }
    Simulation::Role& Role(Lockstep::EntityRef entity) const { return Made->Get<Simulation::Role>(entity); }
    // The results of all players in the order in which the round keeps them, such as "2 passed, 3".
    std::string Results() const {
        std::string results;
        for (const auto [id, rank] : Made->Heap().Resolve(Global().playerRank))
            results += (results.empty() ? "" : ", ") + std::to_string(Global().GetPlayerRank(*Made, id)) +
                       (Global().IsPassCurGround(*Made, id) ? " passed" : "");
        return results;
    }

    RuntimePlayer Runner;
    MapSetting* Course;

private:
    static std::vector<std::unique_ptr<Lockstep::SystemBase>> MakeSystems() {
        std::vector<std::unique_ptr<Lockstep::SystemBase>> systems;
        systems.push_back(std::make_unique<Lockstep::PhysicsSystem3D>());
        systems.push_back(std::make_unique<Lockstep::PlayerConnectedSystem>());
        systems.push_back(std::make_unique<GameSystem>());
        systems.push_back(std::make_unique<FightSystem>());
        systems.push_back(std::make_unique<TeachSystem>());
        systems.push_back(std::make_unique<GTaskSystem>());
        systems.push_back(std::make_unique<ItemSystem>());
        return systems;
    }
};

}  // namespace Simulation::Testing
