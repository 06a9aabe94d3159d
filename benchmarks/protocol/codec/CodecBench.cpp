/*
 * Compares the general Serializer, used through the memory streams, with PlainWriter and
 * PlainReader. Each MESSAGE line registers four benchmarks for one function that makes a message:
 * encoding and decoding, both ways. Encode and DecodePlain first check that the two sides agree
 * and skip with an error if not. Codec hands all streams one shared serializer, while TwoCodecs
 * and its yardstick measure what making a serializer costs.
 */
#include <benchmark/benchmark.h>

#include "benchmarks/protocol/codec/LobbyMessages.h"
#include "benchmarks/protocol/codec/PlainLobby.h"
#include "framework/core/collections/HashMap.h"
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

// Writes and reads typical messages of the lobby. Each measurement comes after its yardstick: the same bytes
// by code that was written for these messages alone.

namespace {

using Kavra::Gen::Client::Serializer;

const Ref<const Serializer>& Codec() {
    // The lambda runs once, at the first call: it registers the three assemblies and only then
    // makes the Serializer. The Ref comes from new and is not deleted, so it stays usable even
    // while other static objects are destroyed at exit.
    static const auto& codec = *new Ref<const Serializer>([] {
        for (const Assembly* assembly : {&IOAssembly(), &Kavra::DataAssembly(), &Kavra::MessagesAssembly()})
            ReflectionUtil::RegistAssembly(*assembly);
        return MakeRef<Serializer>();
    }());
    return codec;
}

// A program makes two codecs when it starts. The first run also makes the descriptions of all types, which
// all codecs share, so it is measured alone.
void TwoCodecs(benchmark::State& state) {
    for (auto _ : state) {
        benchmark::DoNotOptimize(MakeRef<Serializer>());
        benchmark::DoNotOptimize(MakeRef<Serializer>());
    }
}
// The library runs benchmarks in the order of registration, so this one has to stand before those
// that call Codec, which would make the descriptions earlier. Iterations(1) keeps later, cheaper
// rounds from being averaged in.
BENCHMARK(TwoCodecs)->Name("TwoCodecsFirst")->Iterations(1)->Unit(benchmark::kMicrosecond);
BENCHMARK(TwoCodecs)->Unit(benchmark::kMicrosecond);

// The yardstick: the same entries, only put into maps.
void TwoTimesThreeMaps(benchmark::State& state) {
    const std::vector<Ref<const TypeCodec>> codecs = Codec()->AllTypes();
    for (auto _ : state) {
        // Twice, as TwoCodecs makes two codecs. The maps live inside this loop, so their
        // destruction is timed along with the filling.
        for (int times = 0; times < 2; ++times) {
            HashMap<std::int32_t, const TypeCodec*> byId;
            HashMap<const TypeInfo*, const TypeCodec*> byType;
            HashMap<std::string, Ref<const TypeCodec>> byName;
            for (const Ref<const TypeCodec>& codec : codecs) {
                byId.Add(codec->MessageID, codec.Get());
                byType.Add(&codec->MessageType, codec.Get());
                byName.Add(codec->MessageType.FullName(), codec);
            }
            benchmark::ClobberMemory();
        }
    }
}
BENCHMARK(TwoTimesThreeMaps)->Unit(benchmark::kMicrosecond);

using Make = Ref<Object> (*)();

std::vector<std::uint8_t> BytesOf(const Ref<Object>& message) {
    MemoryOutputStream output(Codec());
    output.PutObj(message);
    return output.Buffer()->ToArray();
}

// The measurements only count if both codecs write the same bytes, and write them again after reading them.
bool AreSame(const std::vector<std::uint8_t>& bytes, const Ref<Object>& message) {
    PlainWriter<false> plain;
    Write(plain, *message);
    return std::ranges::equal(plain.Data(), bytes);
}

void EncodePlain(benchmark::State& state, Make make) {
    const Ref<Object> message = make();
    PlainWriter<false> output;
    for (auto _ : state) {
        // Starts the output over, so each round writes one message instead of adding to the last
        // one.
        output.Reset();
        Write(output, *message);
        benchmark::ClobberMemory();
    }
}
void Encode(benchmark::State& state, Make make) {
    const Ref<Object> message = make();
    // Leaves before the timed loop, so a mismatch shows as an error and not as a time.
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
    // Goes full circle: the bytes from the Serializer are read by the plain reader, and its
    // message is written again and compared with them. This uses up the input, which is why the
    // loop resets it before the first read too.
    if (!AreSame(bytes, Read(input))) return state.SkipWithError("The yardstick reads something else.");
    for (auto _ : state) {
        input.Reset();
        // The message that was read is a temporary, so letting go of it counts into the time as
        // well.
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

// NAME serves both as the label and as the function, so UseItem gives EncodePlain/UseItem,
// Encode/UseItem and so on. The last line has no semicolon because the place of use supplies it.
#define MESSAGE(NAME)                            \
    BENCHMARK_CAPTURE(EncodePlain, NAME, &NAME); \
    BENCHMARK_CAPTURE(Encode, NAME, &NAME);      \
    BENCHMARK_CAPTURE(DecodePlain, NAME, &NAME); \
    BENCHMARK_CAPTURE(Decode, NAME, &NAME)

MESSAGE(UseItem);
MESSAGE(InviteFriend);
MESSAGE(OwnRole);
MESSAGE(FiftyFriends);
MESSAGE(BagOf300);
MESSAGE(RoomOf32);

}  // namespace
