#include <benchmark/benchmark.h>

#include "benchmarks/simulation/obstacles/Race.h"
#include "platform/lockstep/systems/BuiltInSystems.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/prototypes/FlatEntityPrototypeContainer.h"
#include "simulation/rules/bots/BotRules.h"
#include "simulation/rules/bots/BotSystem.h"
#include "simulation/rules/characters/RoleSystem.h"

namespace Simulation {
namespace {

using Lockstep::Fixed;

// Plays the first seconds of a race again and again, and shows how many times faster than real time that is.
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

// Adds plates to the promenade until it has 500 static colliders.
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

// Lets all bots decide what to do.
void Think(Frame& frame) {
    for (const auto [entity, bot] : frame.Walk<Bot>()) {
        frame.RoleContext.Set(frame, entity);
        benchmark::DoNotOptimize(BotRules::GetBotInput(frame, entity));
        BotRules::Update(frame, entity);
    }
    frame.RoleContext.Clear();
}

// The shares of physics, characters and bots in such a race, in percent.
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
        // Bots think during the update of their characters, so their time is measured on a copy.
        copy.TheFrame().CopyFrom(frame);
        bots += timeOf([&] { Think(copy.TheFrame()); });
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

// --- Fairgrounds ---

// Removes all obstacles, but keeps the waypoints and the ground that bots need.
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
    Run(state, race, 40);  // in seconds: the time that bots need for the whole way
}
void Fairground(benchmark::State& state) {
    RunOnFairground(state, Race::OnFairgrounds(32));
}
void FairgroundWithoutBots(benchmark::State& state) {
    RunOnFairground(state, Race::OnFairgrounds(0));
}
void FairgroundWithoutObstacles(benchmark::State& state) {
    RunOnFairground(state, {"Obstacles/Fairground", 32, ClearFairground});
}
BENCHMARK(Fairground)->Unit(benchmark::kMicrosecond)->Iterations(2400);
BENCHMARK(FairgroundWithoutBots)->Unit(benchmark::kMicrosecond)->Iterations(2400);
BENCHMARK(FairgroundWithoutObstacles)->Unit(benchmark::kMicrosecond)->Iterations(2400);

}  // namespace
}  // namespace Simulation
