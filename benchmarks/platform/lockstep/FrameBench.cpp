#include <benchmark/benchmark.h>
#include <cstring>

#include "platform/lockstep/memory/Checksum.h"
#include "platform/lockstep/memory/FrameHeap.h"

namespace Lockstep {
namespace {

// As much as a battle uses.
FrameHeap& Filled() {
    static FrameHeap heap;
    if (heap.Bytes().size() < 300000)
        for (int i = 0; i < 300; ++i) {
            const FrameList<std::uint64_t> list = heap.Resolve(heap.AllocateList<std::uint64_t>(128));
            for (std::uint64_t value = 0; value < 128; ++value) list.Add(value * 0x9E3779B97F4A7C15);
        }
    return heap;
}

void Count(benchmark::State& state) {
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * Filled().Bytes().size()));
}

void Memcpy(benchmark::State& state) {
    const auto bytes = Filled().Bytes();
    std::vector<std::byte> copy(bytes.size());
    for (auto _ : state) {
        std::memcpy(copy.data(), bytes.data(), bytes.size());
        benchmark::ClobberMemory();
    }
    Count(state);
}
BENCHMARK(Memcpy);

void CopyFrame(benchmark::State& state) {
    FrameHeap copy;
    for (auto _ : state) {
        copy.CopyFrom(Filled());
        benchmark::ClobberMemory();
    }
    Count(state);
}
BENCHMARK(CopyFrame);

void ChecksumOfFrame(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(Checksum(Filled().Bytes()));
    Count(state);
}
BENCHMARK(ChecksumOfFrame);

}  // namespace
}  // namespace Lockstep
