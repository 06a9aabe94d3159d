/*
 * Measures how long it takes to get pooled objects and give them back, and counts the allocations
 * made meanwhile.
 */
#include <benchmark/benchmark.h>
#include <vector>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "framework/engine/resource/pool/ObjectPool.h"

namespace {

using Code::System::Pool::IPoolable;
using Code::System::Pool::ObjectPool;
using Code::System::Pool::Pooled;
using Code::System::Pool::PoolSystem;

class Effect final : public IPoolable {
public:
    void Clear() override {}
    void Dispose() override { ObjectPool<Effect>::Release(*this); }
};

// Gets and releases an object 10,000 times. The argument is the number of idle objects in the pool, which
// must not matter.
void GetAndRelease(benchmark::State& state) {
    // The function runs more than once, and objects left from an earlier run would change the
    // number of idle ones.
    PoolSystem::Clear();
    {
        // All handles are held before the first is released, so that each Get needs another
        // object.
        std::vector<Pooled<Effect>> idle;
        for (int i = 0; i < state.range(0); ++i) idle.push_back(ObjectPool<Effect>::Get());
        for (const Pooled<Effect>& effect : idle) effect.Dispose();
    }
    // Keeps what a first use allocates out of the count, above all with no idle objects.
    ObjectPool<Effect>::Get().Dispose();
    const std::int64_t before = AllocationCount();
    for (auto _ : state)
        for (int i = 0; i < 10'000; ++i) ObjectPool<Effect>::Get().Dispose();
    state.counters["allocations"] = static_cast<double>(AllocationCount() - before);
}
BENCHMARK(GetAndRelease)->Arg(0)->Arg(10'000)->Unit(benchmark::kMicrosecond);

}  // namespace
