#include <benchmark/benchmark.h>

#include "benchmarks/simulation/obstacles/Race.h"
#include "simulation/model/Obstacles.schema.h"

namespace Simulation {
namespace {

// So far ahead is a client whose inputs take 200 to 400 ms there and back.
constexpr int Lead = 13;
constexpr int Rounds = 40 * 30 / Lead;  // the bots need 40 seconds for the whole way

void Tick(Race& race) {
    for (int i = 0; i < Lead; ++i) race.Tick();
}

// What a client does whenever a tick is verified: all ticks of its lead anew. A full match on the
// fairgrounds.
void PredictAnew(benchmark::State& state) {
    Race race = Race::OnFairgrounds(32);
    const bool ended = false;
    race.Game->BeginPrediction();
    for (auto _ : state) {
        state.PauseTiming();
        Tick(race);
        race.Game->ExpectInputs(race.TheFrame().Number() + Lead, {});
        state.ResumeTiming();
        race.Game->Predict(race.Events, ended);
    }
    state.counters["obstacles"] = race.TheFrame().Count<ItemBase>();
}
BENCHMARK(PredictAnew)->Unit(benchmark::kMicrosecond)->Iterations(Rounds);

// The yardstick: as many ticks of the same match.
void PlainTicks(benchmark::State& state) {
    Race race = Race::OnFairgrounds(32);
    for (auto _ : state) Tick(race);
}
BENCHMARK(PlainTicks)->Unit(benchmark::kMicrosecond)->Iterations(Rounds);

}  // namespace
}  // namespace Simulation
