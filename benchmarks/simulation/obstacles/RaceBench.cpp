#include <benchmark/benchmark.h>

#include "platform/lockstep/run/Game.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/obstacles/RulesDefinition.h"
#include "simulation/rules/bots/BotRules.h"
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
        const bool ended = false;
        Game->DeliverEvents(Subscriptions, ended);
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

// The part of it that the bots take to make up their minds.
void BotsOfARace(benchmark::State& state) {
    Race race(static_cast<int>(state.range(0)));
    Frame& frame = race.TheFrame();
    for (auto _ : state)
        for (const auto [entity, bot] : frame.Walk<Bot>()) {
            frame.RoleContext.Set(frame, entity);
            benchmark::DoNotOptimize(BotRules::GetBotInput(frame, entity));
            BotRules::Update(frame, entity);
        }
}
BENCHMARK(BotsOfARace)->Arg(4)->Arg(32)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Simulation
