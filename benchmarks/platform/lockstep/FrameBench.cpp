/*
 * Measures a tick of the lockstep engine as well as single operations on a frame: copying,
 * snapshot, checksum, and walking or fetching components. Battle starts a real game through
 * Runners and fills its frame with entities, and every benchmark builds its own before timing.
 * CopyMemory, a bare memcpy of the frame's heap, is what the operations on a whole frame are
 * compared with, and CountBytes gives them all the same unit.
 */
#include <benchmark/benchmark.h>
#include <cstring>

#include "benchmarks/framework/geometry/AllocationCount.h"
#include "benchmarks/platform/lockstep/BenchGame.h"
#include "platform/lockstep/run/Runner.h"

namespace Lockstep::Bench {
namespace {

using namespace std::chrono_literals;

// A battle with 32 players on this device, who all play.
struct Battle {
    // The order matters: the callbacks are subscribed before Start, because Frame stays null until
    // CallbackGameStarted delivers it, and the entities below are created through that pointer.
    // The callback captures this, so a Battle must stay where it was built.
    Battle() {
        Runs.Callbacks().Subscribe<CallbackGameStarted>(
            this, [this](CallbackGameStarted& started) { Frame = &started.Game.Frame(); });
        Runs.Callbacks().Subscribe<CallbackPollInput>(this, [](CallbackPollInput& poll) {
            Input input;
            input.CameraYaw = poll.Player;
            // Jump is down in one tick out of eight, at ticks 0, 8, 16 and so on, so the button
            // keeps changing. The yaw differs from player to player.
            input.Jump = poll.Tick % 8 == 0;
            poll.Set(input);
        });
        StartParameters parameters;
        parameters.RuntimeConfig = std::make_shared<Config>();
        parameters.LocalPlayerCount = MaxPlayers;
        Runs.Start("bench", parameters);
        Runs.Update(1s);
        // With about the entities of a course.
        for (int i = 0; i < 600; ++i) {
            const EntityRef entity = Frame->Create();
            Frame->Add<Item>(entity).Values[0] = i;
            // Every twentieth entity is also a Character: 0, 20, up to 580, which makes 30 of the
            // 600. Its list comes from the frame's heap, so it is part of the bytes that are
            // copied.
            if (i % 20 == 0) Frame->Add<Character>(entity).Hits = Frame->Heap().AllocateList<std::int64_t>(8);
        }
    }

    Definition Game;
    AssetDatabase Assets;
    // Runs is built from Game and Assets, so it has to be declared after them: members are
    // constructed in this order and destroyed in reverse.
    Runners Runs{Game, Assets, [](LogLevel, std::string_view) {}};
    // Inside Battle this name hides the class Frame.
    FrameBase* Frame = nullptr;
};

// Uses the size of the heap for each round: 100 rounds over 2'000'000 bytes count as 200'000'000.
void CountBytes(benchmark::State& state, const FrameBase& frame) {
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * frame.Heap().Bytes().size()));
}

// The yardstick: all bytes that the frame uses.
void CopyMemory(benchmark::State& state) {
    const Battle battle;
    const auto bytes = battle.Frame->Heap().Bytes();
    std::vector<std::byte> copy(bytes.size());
    for (auto _ : state) {
        std::memcpy(copy.data(), bytes.data(), bytes.size());
        benchmark::ClobberMemory();
    }
    CountBytes(state, *battle.Frame);
}
BENCHMARK(CopyMemory);

void CopyFrame(benchmark::State& state) {
    // const fixes the pointer in each Battle, not the frame behind it, so the frame of copy can
    // still be written.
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

// With 18 systems that do nothing, and the inputs of 32 players.
void EmptyTick(benchmark::State& state) {
    Battle battle;
    // Read after the Battle is built, so that the allocations of its start are not counted.
    const std::int64_t before = AllocationCount();
    for (auto _ : state) battle.Runs.Update(TickLength(30));
    state.counters["allocations"] = benchmark::Counter(static_cast<double>(AllocationCount() - before),
                                                       benchmark::Counter::kAvgIterations);
}
BENCHMARK(EmptyTick);

void WalkComponents(benchmark::State& state) {
    const Battle battle;
    for (auto _ : state)
        for (const auto [entity, item] : battle.Frame->Walk<Item>()) ++item->Values[1];
    state.SetItemsProcessed(state.iterations() * battle.Frame->Count<Item>());
}
BENCHMARK(WalkComponents);

void GetComponent(benchmark::State& state) {
    const Battle battle;
    std::vector<EntityRef> entities;
    // The entities are gathered before timing, so the loop measures Get alone, in the same order
    // in which Walk visits them.
    for (const auto [entity, item] : battle.Frame->Walk<Item>()) entities.push_back(entity);
    for (auto _ : state)
        for (const EntityRef entity : entities) ++battle.Frame->Get<Item>(entity).Values[1];
    state.SetItemsProcessed(state.iterations() * battle.Frame->Count<Item>());
}
BENCHMARK(GetComponent);

}  // namespace
}  // namespace Lockstep::Bench
