#include <benchmark/benchmark.h>

#include "framework/scripts/EventHost.h"
#include "framework/scripts/ScalarValues.schema.h"
#include "framework/scripts/ScriptFlow.schema.h"
#include "framework/scripts/ScriptVariables.schema.h"
#include "zone/data/ZoneEvents.schema.h"

namespace Varnis::EventTrigger::Data {
namespace {

constexpr std::int32_t Rounds = 10'000;

// An event that adds up numbers in a loop. Each round uses five steps of EventHost::MostWork.
void LoopOfAnEvent(benchmark::State& state) {
    const auto sum = MakeRef<IntegerValue_IntegerOP>();
    sum->Value1 = MakeRef<GetLocalAsInteger>();
    sum->Value2 = MakeRef<IntegerValue_PickingIteratorInt32>();
    const auto set = MakeRef<SetLocalInteger>();
    set->Value = sum;
    const auto end = MakeRef<IntegerValue_VALUE>();
    end->Value = Rounds;
    const auto loop = MakeRef<IteratorForInt32Action>();
    loop->EndIndex = end;
    loop->Action = set;
    const auto event = MakeRef<Orbel::Data::ZoneEditor::ZoneEvent>();
    event->Actions->Datas->Add(loop);
    EventHost host("benchmark");
    host.Bind(std::vector{event});
    const auto args = MakeRef<EventArguments>();
    for (auto _ : state) host.GetEditEvent(event->Name)->TestAndDoAction(args);
}
BENCHMARK(LoopOfAnEvent)->Unit(benchmark::kMicrosecond);

// The yardstick: the same sums, with the variable in a map.
void LoopOverAMap(benchmark::State& state) {
    HashMap<std::string, Value> variables;
    for (auto _ : state) {
        for (std::int32_t i = 0; i < Rounds; ++i) {
            const Value sum = variables.Get("VarName");
            variables.Put("VarName", (sum.IsNull() ? 0 : sum.As<std::int32_t>()) + i);
        }
        benchmark::DoNotOptimize(variables);
    }
}
BENCHMARK(LoopOverAMap)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Varnis::EventTrigger::Data
