/*
 * Sends a Result with ten racers through an IOStreamPool, and times plain copies of the same
 * message beside it. TypeEntry describes the two types, kCodes gives them their codec numbers, and
 * Codec registers these for the pool. A benchmark first builds its pool and message, then gives
 * Measure a single action, which is run once untimed before it is timed and its allocations are
 * counted.
 */
#include <benchmark/benchmark.h>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "framework/io/codec/IOStreamPool.h"
#include "framework/io/codec/MessageFactoryGenerator.h"

using namespace Varnis;
using namespace Varnis::IO;

// Encodes and decodes a registered message, in memory that was used before. The yardsticks only copy the
// finished bytes, or the finished objects.

namespace {

struct Racer : Object, virtual ISerializable {
    std::int32_t Lane = 3;
    std::int64_t Time = 81234;
    Text Name = "Ann of the seven hills";

    const TypeInfo& GetType() const override;
    // The order of these calls is the order of the fields in the message, and Result::io reaches
    // this method through its list of racers.
    template <class Archive>
    void io(Archive& archive) {
        archive.S32(Lane);
        archive.S64(Time);
        archive.UTF(Name);
    }
};

struct Result : Object, virtual ISerializable {
    std::int32_t Code = 200;
    Ref<ArrayList<Ref<Racer>>> Racers;

    const TypeInfo& GetType() const override;
    template <class Archive>
    void io(Archive& archive) {
        archive.S32(Code);
        archive.List(Racers, Wire::Obj{archive});
    }
};

}  // namespace

DESCRIBE_TYPE(Racer);
DESCRIBE_TYPE(Result);

template <class T>
static const TypeInfo& Describe(const char* name) {
    // The TypeInfo is never deleted, so references to it stay valid until the program ends. Each
    // call makes another one, hence the callers keep theirs in a static.
    return *new TypeInfo({.FullName = name,
                          .Interfaces = Types<ISerializable>,
                          .Create = [] { return Value::OfNew(new T()); },
                          .IsData = true});
}
const TypeInfo& TypeEntry<Racer>::Get() {
    static const TypeInfo& type = Describe<Racer>("Racer");
    return type;
}
const TypeInfo& TypeEntry<Result>::Get() {
    static const TypeInfo& type = Describe<Result>("Result");
    return type;
}
const TypeInfo& Racer::GetType() const {
    return TypeOf<Racer>();
}
const TypeInfo& Result::GetType() const {
    return TypeOf<Result>();
}

namespace {

constexpr GenCode kCodes[] = {GenCodeOf<Racer>(1), GenCodeOf<Result>(2)};

struct Codec : MessageFactoryGenerator {
    Codec() { RegistCodeGenFields({kCodes}); }
};

Ref<Result> MakeResult() {
    const auto result = MakeRef<Result>();
    result->Racers = MakeRef<ArrayList<Ref<Racer>>>();
    // Ten separate objects, so encoding, decoding and copying deal with a Result, its list and ten
    // racers.
    for (int i = 0; i < 10; ++i) result->Racers->Add(MakeRef<Racer>());
    return result;
}

void Measure(benchmark::State& state, auto action) {
    // Runs once before the count is taken, so what only the first call allocates, such as buffers
    // that are reused later, is not charged to the loop.
    action();
    const std::int64_t before = AllocationCount();
    for (auto _ : state) benchmark::DoNotOptimize(action());
    // kAvgIterations divides the total by the iterations: 120 allocations in 10 iterations are
    // shown as 12.
    state.counters["allocations"] = benchmark::Counter(static_cast<double>(AllocationCount() - before),
                                                       benchmark::Counter::kAvgIterations);
}

void CopyBytes(benchmark::State& state) {
    const BinaryMessage binary = IOStreamPool(MakeRef<Codec>(), true).ToBinary(*MakeResult());
    Measure(state, [&] { return BinaryMessage::CopyFrom(binary.Route(), binary.DataSegment()); });
}
void EncodeMessage(benchmark::State& state) {
    IOStreamPool pool(MakeRef<Codec>(), true);
    const Ref<Result> result = MakeResult();
    Measure(state, [&] { return pool.ToBinary(*result); });
}
void CopyObjects(benchmark::State& state) {
    const Ref<Result> result = MakeResult();
    Measure(state, [&] {
        // This copies the members of Result alone. The next lines give the copy a list and racers
        // of its own, since a decoded message shares none with its source either.
        auto copy = MakeRef<Result>(*result);
        copy->Racers = MakeRef<ArrayList<Ref<Racer>>>(result->Racers->Count());
        for (const Ref<Racer>& racer : result->Racers->AsSpan()) copy->Racers->Add(MakeRef<Racer>(*racer));
        return copy;
    });
}
void DecodeMessage(benchmark::State& state) {
    IOStreamPool pool(MakeRef<Codec>(), true);
    const BinaryMessage binary = pool.ToBinary(*MakeResult());
    Measure(state, [&] { return pool.DecodeBinary<Result>(binary); });
}

BENCHMARK(CopyBytes);
BENCHMARK(EncodeMessage);
BENCHMARK(CopyObjects);
BENCHMARK(DecodeMessage);

}  // namespace
