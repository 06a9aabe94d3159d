#include <benchmark/benchmark.h>
#include <cstdlib>
#include <iostream>

#include "benchmarks/protocol/codec/LobbyMessages.h"
#include "benchmarks/protocol/codec/PlainLobby.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/io/IOAssembly.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"
#include "protocol/codec/Serializer.h"
#include "protocol/data/DataAssembly.h"
#include "protocol/messages/MessagesAssembly.h"

using namespace Varnis;
using namespace Varnis::IO;
using namespace Samples;

// Typical messages of the lobby become bytes and objects again. Before each pair of figures stands the
// yardstick: the same bytes by code that was written for these messages alone.

namespace {

const Ref<const Kavra::Gen::Client::Serializer>& Codec() {
    static const auto& codec = *new Ref<const Kavra::Gen::Client::Serializer>([] {
        for (const Assembly* assembly : {&IOAssembly(), &Kavra::DataAssembly(), &Kavra::MessagesAssembly()})
            ReflectionUtil::RegistAssembly(*assembly);
        return MakeRef<Kavra::Gen::Client::Serializer>();
    }());
    return codec;
}

using Make = Ref<Object> (*)();

std::vector<std::uint8_t> BytesOf(const Ref<Object>& message) {
    MemoryOutputStream output(Codec());
    output.PutObj(message);
    return output.Buffer()->ToArray();
}

// The figures only count if both ways make the same bytes, and those bytes again from what they have read.
bool AreSame(const std::vector<std::uint8_t>& bytes, const Ref<Object>& message) {
    PlainWriter<false> plain;
    Write(plain, *message);
    return std::ranges::equal(plain.Data(), bytes);
}

void EncodePlain(benchmark::State& state, Make make) {
    const Ref<Object> message = make();
    PlainWriter<false> output;
    for (auto _ : state) {
        output.Reset();
        Write(output, *message);
        benchmark::ClobberMemory();
    }
}
void Encode(benchmark::State& state, Make make) {
    const Ref<Object> message = make();
    if (!AreSame(BytesOf(message), message)) return state.SkipWithError("The yardstick makes other bytes.");
    MemoryOutputStream output(Codec());
    for (auto _ : state) {
        output.Reset();
        output.PutObj(message);
        benchmark::ClobberMemory();
    }
}
void DecodePlain(benchmark::State& state, Make make) {
    const std::vector<std::uint8_t> bytes = BytesOf(make());
    PlainReader<false> input(bytes);
    if (!AreSame(bytes, Read(input))) return state.SkipWithError("The yardstick reads something else.");
    for (auto _ : state) {
        input.Reset();
        benchmark::DoNotOptimize(Read(input));
    }
}
void Decode(benchmark::State& state, Make make) {
    const std::vector<std::uint8_t> bytes = BytesOf(make());
    MemoryInputStream input(MakeRef<MemoryStream>(std::span(bytes)), Codec());
    for (auto _ : state) {
        input.Reset();
        benchmark::DoNotOptimize(input.GetObjAny());
    }
}

#define MESSAGE(NAME)                            \
    BENCHMARK_CAPTURE(EncodePlain, NAME, &NAME); \
    BENCHMARK_CAPTURE(Encode, NAME, &NAME);      \
    BENCHMARK_CAPTURE(DecodePlain, NAME, &NAME); \
    BENCHMARK_CAPTURE(Decode, NAME, &NAME)

MESSAGE(UseItem);
MESSAGE(OwnRole);
MESSAGE(FiftyFriends);
MESSAGE(BagOf300);
MESSAGE(RoomOf32);

}  // namespace
