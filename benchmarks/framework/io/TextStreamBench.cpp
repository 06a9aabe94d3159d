/*
 * Times the passage of 256 names through the memory streams, once in ASCII and once with letters
 * that need more bytes. CopyBytes is the yardstick for PutUTF, and MakeTexts shows what the Text
 * objects alone cost, for comparison with GetUTF. Inputs are built before the timed loops, and
 * Reset starts each pass over the streams in the same memory.
 */
#include <benchmark/benchmark.h>

#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"

using namespace Varnis;
using namespace Varnis::IO;

// Writes and reads names in memory. The yardstick copies their bytes as they are; the streams convert them to
// UTF-16 units and back.

namespace {

constexpr std::size_t kCount = 256;

std::vector<Text> Names(std::string_view name) {
    std::vector<Text> names;
    // The number makes the names differ. With kAscii they are 16 to 18 bytes long.
    for (std::size_t i = 0; i < kCount; ++i) names.push_back(std::string(name) + std::to_string(i));
    return names;
}

constexpr std::string_view kAscii = "Winner of race ";
// Mixes characters of one, two and three bytes: 18 UTF-16 units, but 27 bytes in UTF-8.
constexpr std::string_view kLetters = "Gewinner für 比赛冠军 ";

void CopyBytes(benchmark::State& state) {
    const std::vector<Text> names = Names(kAscii);
    MemoryOutputStream output;
    for (auto _ : state) {
        output.Reset();
        for (const Text& name : names) {
            // A length of 16 bits stands before the bytes. The short names here fit easily.
            output.PutS16(static_cast<std::int16_t>(name.View().size()));
            output.PutRawBytes(
                {reinterpret_cast<const std::uint8_t*>(name.View().data()), name.View().size()});
        }
    }
    state.SetItemsProcessed(state.iterations() * kCount);
}
BENCHMARK(CopyBytes);

void PutUTF(benchmark::State& state, std::string_view name) {
    const std::vector<Text> names = Names(name);
    MemoryOutputStream output;
    for (auto _ : state) {
        output.Reset();
        for (const Text& text : names) output.PutUTF(text);
    }
    state.SetItemsProcessed(state.iterations() * kCount);
}
BENCHMARK_CAPTURE(PutUTF, ASCII, kAscii);
BENCHMARK_CAPTURE(PutUTF, Letters, kLetters);

void MakeTexts(benchmark::State& state) {
    const std::vector<Text> names = Names(kAscii);
    for (auto _ : state) {
        // Builds each Text from finished bytes, with no stream and no conversion from UTF-16.
        for (const Text& name : names) benchmark::DoNotOptimize(Text(name.View()));
    }
    state.SetItemsProcessed(state.iterations() * kCount);
}
BENCHMARK(MakeTexts);

void GetUTF(benchmark::State& state, std::string_view name) {
    MemoryOutputStream output;
    // Writes the input once, before the timing starts.
    for (const Text& text : Names(name)) output.PutUTF(text);
    MemoryInputStream input(output.Buffer());
    for (auto _ : state) {
        input.Reset();
        // Reads exactly as many texts as were written, because nothing in the data marks its end.
        for (std::size_t i = 0; i < kCount; ++i) benchmark::DoNotOptimize(input.GetUTF());
    }
    state.SetItemsProcessed(state.iterations() * kCount);
}
BENCHMARK_CAPTURE(GetUTF, ASCII, kAscii);
BENCHMARK_CAPTURE(GetUTF, Letters, kLetters);

}  // namespace
