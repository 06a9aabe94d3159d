#include <benchmark/benchmark.h>

#include "base/events/Event.h"

namespace {

using Varnis::Event;
using Varnis::Subscription;

constexpr int Listeners = 1000;

// Calls an event that keeps its listeners, as a game does in every frame.
void EventCall(benchmark::State& state) {
    Event<int&> event;
    std::vector<Subscription> kept;
    for (int i = 0; i < Listeners; ++i) kept.push_back(event.Subscribe([](int& calls) { ++calls; }));
    int calls = 0;
    for (auto _ : state) event(calls);
    benchmark::DoNotOptimize(calls);
    state.SetItemsProcessed(state.iterations() * Listeners);
}
BENCHMARK(EventCall);

void YardstickCallOfSharedFunctions(benchmark::State& state) {
    const std::vector<std::shared_ptr<std::function<void(int&)>>> functions(
        Listeners, std::make_shared<std::function<void(int&)>>([](int& calls) { ++calls; }));
    int calls = 0;
    for (auto _ : state)
        for (const auto& function : functions) (*function)(calls);
    benchmark::DoNotOptimize(calls);
    state.SetItemsProcessed(state.iterations() * Listeners);
}
BENCHMARK(YardstickCallOfSharedFunctions);

// The time of one addition must not depend on the number of listeners.
void EventSubscribe(benchmark::State& state) {
    for (auto _ : state) {
        Event<int&> event;
        std::vector<Subscription> kept;
        for (int i = 0; i < state.range(0); ++i) kept.push_back(event.Subscribe([](int& calls) { ++calls; }));
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(EventSubscribe)->Arg(100)->Arg(10'000);

}  // namespace
