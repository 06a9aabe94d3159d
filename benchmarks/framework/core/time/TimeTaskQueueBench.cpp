// Updates a queue of timers, beside a plain loop over as many counters. All timers are periodic. With an
// interval of 100, one in a hundred fires in each update.

#include <benchmark/benchmark.h>
#include <cstdint>
#include <vector>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "framework/core/pool/CollectionPool.h"
#include "framework/core/time/TimeTaskQueue.h"

namespace {

using namespace Varnis;

constexpr std::int32_t kTimers = 100'000;

void ReportAllocations(benchmark::State& state, std::int64_t before) {
    state.counters["allocations"] = static_cast<double>(AllocationCount() - before);
    state.SetItemsProcessed(state.iterations() * kTimers);
}

void CounterLoop(benchmark::State& state) {
    std::vector<std::int32_t> passed(kTimers);
    const std::int64_t before = AllocationCount();
    for (auto _ : state) {
        std::int32_t due = 0;
        for (std::int32_t& time : passed) {
            time += 1;
            if (time < 1'000'000) continue;
            time = 0;
            ++due;
        }
        benchmark::DoNotOptimize(due);
    }
    ReportAllocations(state, before);
}
BENCHMARK(CounterLoop);

// The argument is the interval of the timers in updates. With 0, none fires during the measurement.
void TimerQueue(benchmark::State& state) {
    const auto interval = static_cast<std::int32_t>(state.range(0));
    SingleThreadCollectionPool pool;
    TimeTaskQueue queue(pool);
    std::int64_t calls = 0;
    for (std::int32_t i = 0; i < kTimers; ++i) {
        const auto task = queue.AddTimePeriodicMS(interval == 0 ? 1'000'000'000 : interval,
                                                  [&calls](TimeTaskMS&) { ++calls; });
        if (interval != 0) task->DelayTimeMS = 1 + i % interval, task->Reset();
    }
    // The first updates allocate the queue's internal lists.
    for (std::int32_t i = 0; i < 2 * interval + 1; ++i) queue.Update(1);
    calls = 0;
    const std::int64_t before = AllocationCount();
    for (auto _ : state) queue.Update(1);
    ReportAllocations(state, before);
    state.counters["calls"] =
        benchmark::Counter(static_cast<double>(calls), benchmark::Counter::kAvgIterations);
}
BENCHMARK(TimerQueue)->ArgName("interval")->Arg(0)->Arg(100);

}  // namespace
