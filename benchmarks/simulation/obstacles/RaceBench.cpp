#include <benchmark/benchmark.h>

#include "platform/lockstep/run/Game.h"
#include "platform/lockstep/systems/BuiltInSystems.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/obstacles/RulesDefinition.h"
#include "simulation/rules/bots/BotRules.h"
#include "simulation/rules/bots/BotSystem.h"
#include "simulation/rules/characters/RoleSystem.h"
#include "simulation/rules/match/FightRules.h"

namespace Simulation {
namespace {

using Lockstep::Fixed;

// Bots on the promenade, which is paved until there are 500 static colliders.
class Race {
public:
    explicit Race(int count) {
        const Lockstep::AssetGuid map = Assets.Find("battle/Map/Promenade/Promenade")->Guid;
        auto& colliders = dynamic_cast<Lockstep::MapAsset&>(*Assets.All().at(map)).StaticColliders;
        Lockstep::StaticCollider3D plate = colliders[0];
        plate.Shape.HalfExtents = {1, Fixed::Half, Fixed(9) / 10};
        for (int i = 0; colliders.size() < 500; ++i) {
            plate.Position = {i % 10 * 2 - 9, -Fixed::Half, Fixed(i / 10) * Fixed(9) / 5 - 14};
            colliders.push_back(plate);
        }
        RuntimeConfig config;
        config.Seed = 7;
        config.Map = {map};
        config.MapSetting = {Assets.Find("battle/Map/Promenade/Promenade_setting")->Guid};
        config.LevelType = LevelType::Speed;
        config.isNormal = true;
        config.PlayerCount = static_cast<std::uint8_t>(count);
        for (int i = 0; i < count; ++i) {
            RuntimePlayer& bot = config.AIPlayers.emplace_back();
            bot.UserID = 100 + i;
            bot.PlayerPrototype = {Assets.Find("battle/Character/PlayerCharacter|EntityPrototype")->Guid};
        }
        Game = std::make_unique<Lockstep::Game>(Definition, config, nullptr, Assets, 30, 0, Log);
        Game->Initialize();
        FightRules::OnPlayerConnected(TheFrame(), TheFrame().fight());
        for (int i = 0; i < 60; ++i) Tick();
        TheFrame().Snapshot(Start);
    }
    Frame& TheFrame() { return static_cast<Frame&>(Game->Frame()); }
    void Tick() {
        Game->Simulate({});
        DropEvents();
    }
    void DropEvents() {
        const bool ended = false;
        Game->DeliverEvents(Subscriptions, ended);
    }
    // The bots make up their minds.
    void Think() {
        Frame& frame = TheFrame();
        for (const auto [entity, bot] : frame.Walk<Bot>()) {
            frame.RoleContext.Set(frame, entity);
            benchmark::DoNotOptimize(BotRules::GetBotInput(frame, entity));
            BotRules::Update(frame, entity);
        }
        frame.RoleContext.Clear();
    }

    Lockstep::AssetDatabase Assets = LoadBattleData("data/battle");
    const RulesDefinition Definition{"."};
    const Lockstep::LogSink Log = [](Lockstep::LogLevel, std::string_view) {};
    Lockstep::EventSubscriptions Subscriptions{Log};
    std::unique_ptr<Lockstep::Game> Game;
    std::vector<std::uint8_t> Start;  // everybody runs
};

// Six seconds of a race, over and over: how many times faster than real time.
void RaceOfBots(benchmark::State& state) {
    Race race(static_cast<int>(state.range(0)));
    int ticks = 0;
    for (auto _ : state) {
        if (++ticks % 180 == 0) {
            state.PauseTiming();
            race.Game->Load(race.Start);
            state.ResumeTiming();
        }
        race.Tick();
    }
    state.counters["times real time"] =
        benchmark::Counter(static_cast<double>(state.iterations()) / 30, benchmark::Counter::kIsRate);
}
BENCHMARK(RaceOfBots)->Arg(4)->Arg(8)->Arg(16)->Arg(32)->Unit(benchmark::kMicrosecond);

// What physics, characters and bots take of such a race, in percent.
void SharesOfARace(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    const auto timeOf = [](const auto& call) {
        const Clock::time_point begin = Clock::now();
        call();
        return std::chrono::duration<double>(Clock::now() - begin).count();
    };
    Race race(32), copy(32);
    Frame& frame = race.TheFrame();
    double all = 0, physics = 0, characters = 0, bots = 0;
    int ticks = 0;
    for (auto _ : state) {
        if (++ticks % 180 == 0) race.Game->Load(race.Start);
        // Bots think within their characters' turns, so a copy shows what that takes.
        copy.TheFrame().CopyFrom(frame);
        bots += timeOf([&] { copy.Think(); });
        copy.DropEvents();
        frame.BeginTick();
        for (const auto& system : frame.Systems()) {
            const double time = timeOf([&] { system->Update(frame); });
            all += time;
            if (system.get() == frame.Systems().Find<Lockstep::PhysicsSystem3D>()) physics += time;
            if (system.get() == frame.Systems().Find<FirstSystem>() ||
                system.get() == frame.Systems().Find<RoleSystem>() ||
                system.get() == frame.Systems().Find<BotSystem>())
                characters += time;
        }
        race.DropEvents();
    }
    state.counters["physics %"] = 100 * physics / all;
    state.counters["characters %"] = 100 * (characters - bots) / all;
    state.counters["bots %"] = 100 * bots / all;
}
BENCHMARK(SharesOfARace)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Simulation
