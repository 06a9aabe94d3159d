#include <benchmark/benchmark.h>
#include <functional>
#include <set>

#include "platform/lockstep/run/Game.h"
#include "platform/lockstep/systems/BuiltInSystems.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/prototypes/FlatEntityPrototypeContainer.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/obstacles/RulesDefinition.h"
#include "simulation/rules/bots/BotRules.h"
#include "simulation/rules/bots/BotSystem.h"
#include "simulation/rules/characters/RoleSystem.h"
#include "simulation/rules/match/FightRules.h"

namespace Simulation {
namespace {

using Lockstep::Fixed;

// A race of bots on one of the maps in data/battle/Map.
class Race {
public:
    using Change = std::function<void(Lockstep::MapAsset&)>;
    using Furnish = std::function<void(Frame&)>;

    // `change` may build the map over before, and `furnish` the frame before the rules see it.
    Race(const std::string& map, int bots, const Change& change, const Furnish& furnish = {}) {
        RuntimeConfig config;
        config.Seed = 7;
        config.Map = {Assets.Find("battle/Map/" + map)->Guid};
        config.MapSetting = {Assets.Find("battle/Map/" + map + "_setting")->Guid};
        config.LevelType = LevelType::Speed;
        config.isNormal = true;
        config.PlayerCount = config.MaxPassCount = static_cast<std::uint8_t>(std::max(bots, 1));
        for (int i = 0; i < bots; ++i) {
            RuntimePlayer& bot = config.AIPlayers.emplace_back();
            bot.UserID = 100 + i;
            bot.PlayerPrototype = {Assets.Find("battle/Character/PlayerCharacter|EntityPrototype")->Guid};
        }
        change(dynamic_cast<Lockstep::MapAsset&>(*Assets.All().at(config.Map.Id)));
        Game = std::make_unique<Lockstep::Game>(Definition, config, nullptr, Assets, 30, 0, Log);
        if (furnish) furnish(TheFrame());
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
        Game->DeliverEvents(Events, ended);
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
    Lockstep::ViewEvents Events{Log};
    std::unique_ptr<Lockstep::Game> Game;
    std::vector<std::uint8_t> Start;  // everybody runs
};

// The first seconds of a race, over and over: how many times faster than real time.
void Run(benchmark::State& state, Race& race, int seconds) {
    int ticks = 0;
    for (auto _ : state) {
        if (++ticks % (seconds * 30) == 0) {
            state.PauseTiming();
            race.Game->Load(race.Start);
            state.ResumeTiming();
        }
        race.Tick();
    }
    state.counters["times real time"] =
        benchmark::Counter(static_cast<double>(state.iterations()) / 30, benchmark::Counter::kIsRate);
}

// The promenade is paved until there are 500 static colliders.
void Pave(Lockstep::MapAsset& map) {
    Lockstep::StaticCollider3D plate = map.StaticColliders[0];
    plate.Shape.HalfExtents = {1, Fixed::Half, Fixed(9) / 10};
    for (int i = 0; map.StaticColliders.size() < 500; ++i) {
        plate.Position = {i % 10 * 2 - 9, -Fixed::Half, Fixed(i / 10) * Fixed(9) / 5 - 14};
        map.StaticColliders.push_back(plate);
    }
}

void RaceOfBots(benchmark::State& state) {
    Race race("Promenade/Promenade", static_cast<int>(state.range(0)), Pave);
    Run(state, race, 6);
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
    Race race("Promenade/Promenade", 32, Pave), copy("Promenade/Promenade", 32, Pave);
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

// --- A map with every kind of obstacle, 200 in all: fairgrounds side by side. The bots run on the first. ---

constexpr int Fairgrounds = 4;
constexpr int Width = 40;

void BuildFairgrounds(Lockstep::MapAsset& map) {
    const std::vector<Lockstep::StaticCollider3D> first = map.StaticColliders;
    for (int i = 1; i < Fairgrounds; ++i)
        for (Lockstep::StaticCollider3D collider : first) {
            collider.Position.X += i * Width;
            map.StaticColliders.push_back(collider);
        }
}

// All but one, which the rules make from the map.
void FurnishFairgrounds(Frame& frame) {
    std::set<Lockstep::EntityRef> placed;
    for (int i = 1; i < Fairgrounds; ++i) {
        frame.CreateMapEntities();
        for (const auto [entity, place] : frame.Walk<Lockstep::Transform3D>())
            if (placed.insert(entity).second) place->Position.X += i * Width;
    }
}

// Leaves the waypoints, and ground where the bots need it.
void ClearFairground(Lockstep::MapAsset& map) {
    for (auto& entity : map.Entities) {
        auto& all = dynamic_cast<FlatEntityPrototypeContainer&>(*entity);
        auto rest = std::make_unique<FlatEntityPrototypeContainer>();
        rest->Transform3D = all.Transform3D;
        rest->BotPaths = all.BotPaths;
        if (!all.BotPaths.empty()) rest->Collider3D = all.Collider3D;
        entity = std::move(rest);
    }
    Lockstep::StaticCollider3D plate = map.StaticColliders[0];
    for (const auto& [middle, half] : {std::pair(55, 3), std::pair(94, 6)}) {
        plate.Position.Z = middle;
        plate.Shape.HalfExtents.Z = half;
        map.StaticColliders.push_back(plate);
    }
}

void RunOnFairground(benchmark::State& state, Race&& race) {
    state.counters["obstacles"] = race.TheFrame().Count<ItemBase>();
    Run(state, race, 40);  // the bots need so long for the whole way
}
void Fairground(benchmark::State& state) {
    RunOnFairground(state, {"Obstacles/Fairground", 32, BuildFairgrounds, FurnishFairgrounds});
}
void FairgroundWithoutBots(benchmark::State& state) {
    RunOnFairground(state, {"Obstacles/Fairground", 0, BuildFairgrounds, FurnishFairgrounds});
}
void FairgroundWithoutObstacles(benchmark::State& state) {
    RunOnFairground(state, {"Obstacles/Fairground", 32, ClearFairground});
}
BENCHMARK(Fairground)->Unit(benchmark::kMicrosecond)->Iterations(2400);
BENCHMARK(FairgroundWithoutBots)->Unit(benchmark::kMicrosecond)->Iterations(2400);
BENCHMARK(FairgroundWithoutObstacles)->Unit(benchmark::kMicrosecond)->Iterations(2400);

}  // namespace
}  // namespace Simulation
