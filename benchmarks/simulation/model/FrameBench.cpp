/*
 * Measures what it costs to copy, save, check, advance and walk the frame of a battle. Battle
 * starts a local game and fills its frame with entities, and each benchmark builds its own before
 * the timed loop. The benchmarks of copies and checksums report their rate over the same number of
 * bytes, the size of the frame's heap, so they can be compared with plain memcpy. The two for
 * components report items instead.
 */
#include <benchmark/benchmark.h>
#include <cstring>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "platform/lockstep/run/Runner.h"
#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/BattleDefinition.h"
#include "simulation/model/frame/Frame.h"

namespace Simulation {
namespace {

using namespace std::chrono_literals;

// A battle without rules, to measure the frame alone.
struct NoRules : BattleDefinition {
    using BattleDefinition::BattleDefinition;
    // An empty list: the definition adds no systems of its own, so none of them touches the
    // entities made below.
    Lockstep::SystemList CreateSystems(const Lockstep::RuntimeConfigBase&,
                                       const Lockstep::SimulationConfig&) const override {
        return {};
    }
};

// A battle on this device with 32 players.
struct Battle {
    // The callbacks must be in place before Start, since Frame is set by one of them. The loop at
    // the end uses Frame and therefore needs the game to have started.
    Battle() {
        Runs.Callbacks().GameStarted.Add([this](auto& game) {
            Frame = static_cast<Simulation::Frame*>(&game.Frame());
            for (int player = 0; player < Lockstep::MaxPlayers; ++player) {
                RuntimePlayer data;
                data.Nickname = "Runner";
                game.SendPlayerData(player, data);
            }
        });
        // Inputs differ between players by their yaw and change over time: Jump is set at ticks 0,
        // 8, 16 and so on.
        Runs.Callbacks().PollInput.Add([](auto& poll) {
            Input input;
            input.CameraYaw = poll.Player;
            input.Jump = poll.Tick % 8 == 0;
            poll.Set(input);
        });
        Lockstep::StartParameters parameters;
        parameters.RuntimeConfig = std::make_shared<RuntimeConfig>();
        parameters.LocalPlayerCount = Lockstep::MaxPlayers;
        Runs.Start("bench", parameters);
        Runs.Update(1s);
        // About as many entities as a course has, and a character for each player.
        for (int i = 0; i < 600; ++i) {
            const Lockstep::EntityRef entity = Frame->Create();
            Frame->Add<Lockstep::Transform3D>(entity);
            Frame->Add<ItemBase>(entity);
            Frame->Add<ItemMove>(entity).index = i;
            // The first MaxPlayers entities become characters as well, each with a list of hits on
            // the frame's heap. The rest stay plain obstacles.
            if (i >= Lockstep::MaxPlayers) continue;
            Frame->Add<MKcc>(entity);
            Frame->Add<Role>(entity).queryHits = Frame->Heap().AllocateList<Lockstep::Hit3D>(8);
        }
    }

    NoRules Game{"."};
    Lockstep::AssetDatabase Assets;
    // Built from Game and Assets, so it must be declared after them.
    Lockstep::Runners Runs{Game, Assets, [](Lockstep::LogLevel, std::string_view) {}};
    // Points into the running game and is null until GameStarted. The full name of the type is
    // needed because this field has the same name.
    Simulation::Frame* Frame = nullptr;
};

// Multiplies the bytes in use at the end by the iterations, which is right as long as the loop
// doesn't change the size.
void CountBytes(benchmark::State& state, const Frame& frame) {
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * frame.Heap().Bytes().size()));
}

// The yardstick: copies all bytes that the frame uses.
void CopyMemory(benchmark::State& state) {
    const Battle battle;
    const auto bytes = battle.Frame->Heap().Bytes();
    std::vector<std::byte> copy(bytes.size());
    for (auto _ : state) {
        std::memcpy(copy.data(), bytes.data(), bytes.size());
        // Makes the compiler treat the copy as used. Otherwise it could drop the memcpy.
        benchmark::ClobberMemory();
    }
    CountBytes(state, *battle.Frame);
}
BENCHMARK(CopyMemory);

void CopyFrame(benchmark::State& state) {
    // The target is a whole battle of the same make. Being const protects just the pointer, so its
    // frame can still be written.
    const Battle battle, copy;
    for (auto _ : state) {
        copy.Frame->CopyFrom(*battle.Frame);
        benchmark::ClobberMemory();
    }
    CountBytes(state, *battle.Frame);
}
BENCHMARK(CopyFrame);

void Snapshot(benchmark::State& state) {
    const Battle battle;
    // Stays outside the loop so that its memory can serve again in the next round.
    std::vector<std::uint8_t> snapshot;
    for (auto _ : state) {
        battle.Frame->Snapshot(snapshot);
        benchmark::ClobberMemory();
    }
    CountBytes(state, *battle.Frame);
}
BENCHMARK(Snapshot);

void TakeChecksum(benchmark::State& state) {
    const Battle battle;
    for (auto _ : state) benchmark::DoNotOptimize(battle.Frame->Checksum());
    CountBytes(state, *battle.Frame);
}
BENCHMARK(TakeChecksum);

// A tick with the 18 systems of a battle and the inputs of 32 players, but without rules.
void EmptyTick(benchmark::State& state) {
    Battle battle;
    // Taken after the battle is built, so the allocations of its setup don't count. The counter
    // below is an average per tick.
    const std::int64_t before = AllocationCount();
    for (auto _ : state) battle.Runs.Update(Lockstep::TickLength(30));
    state.counters["allocations"] = benchmark::Counter(static_cast<double>(AllocationCount() - before),
                                                       benchmark::Counter::kAvgIterations);
}
BENCHMARK(EmptyTick);

void WalkComponents(benchmark::State& state) {
    const Battle battle;
    for (auto _ : state)
        for (const auto [entity, item] : battle.Frame->Walk<ItemMove>()) ++item->index;
    state.SetItemsProcessed(state.iterations() * battle.Frame->Count<ItemMove>());
}
BENCHMARK(WalkComponents);

void GetComponent(benchmark::State& state) {
    const Battle battle;
    std::vector<Lockstep::EntityRef> entities;
    // Collects the entities before the timing starts. The loop then visits the same components as
    // WalkComponents, but looks up each one by its entity.
    for (const auto [entity, item] : battle.Frame->Walk<ItemMove>()) entities.push_back(entity);
    for (auto _ : state)
        for (const Lockstep::EntityRef entity : entities) ++battle.Frame->Get<ItemMove>(entity).index;
    state.SetItemsProcessed(state.iterations() * battle.Frame->Count<ItemMove>());
}
BENCHMARK(GetComponent);

}  // namespace
}  // namespace Simulation
