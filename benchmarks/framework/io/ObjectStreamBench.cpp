/*
 * Times how fast 256 records pass through the memory streams and through the plain buffers of
 * PlainBytes.h, in full width and as varints. WriteAll and ReadAll hold the pass over the records,
 * which begins with a Reset, and Measure repeats that pass. Both readers get bytes from a
 * PlainWriter, so this relies on the streams and the plain classes sharing one format.
 */
#include <benchmark/benchmark.h>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "benchmarks/framework/io/RecordCodec.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"

using namespace Varnis;
using namespace Varnis::IO;
using namespace Samples;

namespace {

constexpr std::int32_t kCount = 256;
// A record has 11 fields, so a pass counts as 11 * 256 = 2816 items, and the rates are per number,
// not per record.
constexpr std::int64_t kNumbers = 11 * kCount;

std::vector<Record> Records() {
    std::vector<Record> records;
    for (std::int32_t i = 0; i < kCount; ++i) {
        // Record 3 gets IsReady false, Score 3000, Speed 4.5 and Team 3. The cast is needed
        // because braces do not allow the narrowing from a signed index.
        records.push_back({i % 2 == 0, 7, -90, i * 1000, 0xF0F0, i * 100000LL, 1.5f * i, 0.25 * i, i % 5,
                           static_cast<std::uint32_t>(i), i * 300LL});
    }
    return records;
}

void Measure(benchmark::State& state, auto passAll) {
    // An untimed pass lets the buffers grow to their full size before allocations are counted.
    passAll();
    const std::int64_t before = AllocationCount();
    for (auto _ : state) {
        passAll();
        // Makes the compiler treat memory as read and changed here, so it can't drop the stores of
        // a pass that the next one overwrites.
        benchmark::ClobberMemory();
    }
    const std::int64_t allocations = AllocationCount() - before;
    state.SetItemsProcessed(state.iterations() * kNumbers);
    // This is the total of the whole run, not an average, so even one allocation in thousands of
    // passes shows.
    state.counters["allocations"] = static_cast<double>(allocations);
}

void WriteAll(benchmark::State& state, auto& writer) {
    const std::vector<Record> records = Records();
    Measure(state, [&] {
        writer.Reset();
        for (const Record& record : records) Write(writer, record);
    });
}

void ReadAll(benchmark::State& state, auto& reader) {
    std::vector<Record> records(kCount);
    Measure(state, [&] {
        // Goes back to the first byte. Without it, the second pass would start at the end of the
        // data.
        reader.Reset();
        for (Record& record : records) Read(reader, record);
    });
}

template <bool UseVLQ>
PlainWriter<UseVLQ> Written() {
    PlainWriter<UseVLQ> writer;
    for (const Record& record : Records()) Write(writer, record);
    return writer;
}

template <bool UseVLQ>
void WriteBuffer(benchmark::State& state) {
    PlainWriter<UseVLQ> writer;
    WriteAll(state, writer);
}
template <bool UseVLQ>
void WriteStream(benchmark::State& state) {
    MemoryOutputStream writer;
    writer.SetUSE_VLQ(UseVLQ);
    WriteAll(state, writer);
}
template <bool UseVLQ>
void ReadBuffer(benchmark::State& state) {
    const PlainWriter<UseVLQ> writer = Written<UseVLQ>();
    // The reader only views the bytes of the writer, which must therefore outlive it.
    PlainReader<UseVLQ> reader(writer.Data());
    ReadAll(state, reader);
}
template <bool UseVLQ>
void ReadStream(benchmark::State& state) {
    const PlainWriter<UseVLQ> writer = Written<UseVLQ>();
    MemoryInputStream reader(MakeRef<MemoryStream>(writer.Data()));
    // Must match the mode in which the bytes were written, or Team, Owner and Coins would be
    // misread.
    reader.SetUSE_VLQ(UseVLQ);
    ReadAll(state, reader);
}

// `false` writes integers in full width, `true` writes them as varints.
BENCHMARK(WriteBuffer<false>);
BENCHMARK(WriteStream<false>);
BENCHMARK(ReadBuffer<false>);
BENCHMARK(ReadStream<false>);
BENCHMARK(WriteBuffer<true>);
BENCHMARK(WriteStream<true>);
BENCHMARK(ReadBuffer<true>);
BENCHMARK(ReadStream<true>);

}  // namespace
