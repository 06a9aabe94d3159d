#include <benchmark/benchmark.h>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "benchmarks/simulation/obstacles/Race.h"
#include "simulation/model/Obstacles.schema.h"

namespace Simulation {
namespace {

// The ticks by which a client is ahead if its inputs take 200 to 400 ms there and back.
constexpr int Lead = 13;
constexpr int Rounds = 40 * 30 / Lead;  // the bots need 40 seconds for the whole way

void Tick(Race& race) {
    for (int i = 0; i < Lead; ++i) race.Tick();
}

// Plays a whole match on the fairgrounds. Only the time of `measured` counts.
template <class TPrepare, class TMeasured>
void PlayMatch(benchmark::State& state, Race& race, const TPrepare& prepare, const TMeasured& measured) {
    std::int64_t allocations = 0;
    for (auto _ : state) {
        state.PauseTiming();
        prepare();
        const std::int64_t before = AllocationCount();
        state.ResumeTiming();
        measured();
        state.PauseTiming();
        allocations += AllocationCount() - before;
        state.ResumeTiming();
    }
    state.counters["allocations"] =
        benchmark::Counter(static_cast<double>(allocations), benchmark::Counter::kAvgIterations);
    state.counters["obstacles"] = race.TheFrame().Count<ItemBase>();
}

// The work of a client whenever a tick is verified: it computes all ticks of its lead again.
void PredictAnew(benchmark::State& state) {
    Race race = Race::OnFairgrounds(32);
    const bool ended = false;
    race.Game->BeginPrediction();
    const auto prepare = [&] {
        Tick(race);
        race.Game->ExpectInputs(race.TheFrame().Number() + Lead, {});
    };
    PlayMatch(state, race, prepare, [&] { race.Game->Predict(race.Events, ended); });
}
BENCHMARK(PredictAnew)->Unit(benchmark::kMicrosecond)->Iterations(Rounds);

// The yardstick: the same number of ticks in the same match.
void PlainTicks(benchmark::State& state) {
    Race race = Race::OnFairgrounds(32);
    PlayMatch(
        state, race, [] {}, [&] { Tick(race); });
}
BENCHMARK(PlainTicks)->Unit(benchmark::kMicrosecond)->Iterations(Rounds);

}  // namespace
}  // namespace Simulation
