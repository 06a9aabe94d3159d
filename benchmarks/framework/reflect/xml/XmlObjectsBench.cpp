#include <benchmark/benchmark.h>
#include <cstddef>
#include <string>

#include "framework/core/types/Assembly.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/Generated.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/reflect/xml/XmlObjects.h"

#pragma GCC diagnostic ignored "-Winvalid-offsetof"

using namespace Varnis;

namespace Samples {

// Consists mostly of single values.
struct Unit : Object {
    std::int32_t BodyHeight = 0;
    std::int32_t HealthPoint = 0;
    bool IsVisible = false;
    Text Name;
    float Speed = 0;
    Ref<ArrayList<Text>> Tags;

    const TypeInfo& GetType() const override;
};
// Consists mostly of texts, in lists and maps.
struct Function : Object {
    Text ID;
    Ref<HashMap<Text, Ref<ArrayList<Text>>>> ChangedFields;

    const TypeInfo& GetType() const override;
};

}  // namespace Samples
DESCRIBE_TYPE(Samples::Unit);
DESCRIBE_TYPE(Samples::Function);

using Samples::Function;
using Samples::Unit;

const TypeInfo& TypeEntry<Unit>::Get() {
    static constexpr FieldInfo fields[] = {
        {"BodyHeight", &AccessTo<std::int32_t>, offsetof(Unit, BodyHeight)},
        {"HealthPoint", &AccessTo<std::int32_t>, offsetof(Unit, HealthPoint)},
        {"IsVisible", &AccessTo<bool>, offsetof(Unit, IsVisible)},
        {"Name", &AccessTo<Text>, offsetof(Unit, Name)},
        {"Speed", &AccessTo<float>, offsetof(Unit, Speed)},
        {"Tags", &AccessTo<Ref<ArrayList<Text>>>, offsetof(Unit, Tags)},
    };
    static const auto& type = *new TypeInfo(
        {.FullName = "Samples.Unit", .Fields = fields, .Create = &NewClass<Unit>, .IsData = true});
    return type;
}
const TypeInfo& Unit::GetType() const {
    return TypeOf<Unit>();
}

const TypeInfo& TypeEntry<Function>::Get() {
    static constexpr FieldInfo fields[] = {
        {"ID", &AccessTo<Text>, offsetof(Function, ID)},
        {"ChangedFields", &AccessTo<Ref<HashMap<Text, Ref<ArrayList<Text>>>>>,
         offsetof(Function, ChangedFields)},
    };
    static const auto& type = *new TypeInfo(
        {.FullName = "Samples.Function", .Fields = fields, .Create = &NewClass<Function>, .IsData = true});
    return type;
}
const TypeInfo& Function::GetType() const {
    return TypeOf<Function>();
}

namespace {

Ref<ArrayList<Text>> ListOf(std::initializer_list<Text> texts) {
    return MakeRef<ArrayList<Text>>(texts);
}

Ref<Unit> MakeUnit(int number) {
    const auto unit = MakeRef<Unit>();
    unit->BodyHeight = 37 * number;
    unit->HealthPoint = 1000 + number;
    unit->IsVisible = true;
    unit->Name = "guard number " + std::to_string(number);
    unit->Speed = 0.25F * static_cast<float>(number);
    unit->Tags = ListOf({"strong", "slow"});
    return unit;
}

Ref<Function> MakeFunction(int number) {
    const auto function = MakeRef<Function>();
    function->ID = "talent_" + std::to_string(number);
    function->ChangedFields = MakeRef<HashMap<Text, Ref<ArrayList<Text>>>>();
    for (const char* changed : {"Game.Data.SkillTemplate", "Game.Data.BuffTemplate"}) {
        const Text field = "Launch;Attack;Damage;Power <- Power+";
        function->ChangedFields->Add(changed, ListOf({field, field, field}));
    }
    return function;
}

// A hundred objects as XML.
template <class Make>
std::string TextOf(Make make) {
    static const auto& assembly = *new Assembly("benchmark", {Types<Unit, Function>});
    ReflectionUtil::RegistAssembly(assembly);
    const auto list = MakeRef<ArrayList<decltype(make(0))>>();
    for (int i = 0; i < 100; ++i) list->Add(make(i));
    return XmlUtil::ObjectToXmlString(list);
}

// The yardstick: a parser that only makes a tree.
void ParseXml(benchmark::State& state, const std::string& text) {
    for (auto _ : state) {
        pugi::xml_document doc;
        doc.load_buffer(text.data(), text.size());
        benchmark::DoNotOptimize(doc.first_child());
    }
    state.SetBytesProcessed(static_cast<std::int64_t>(text.size()) * state.iterations());
}

void ReadXmlObjects(benchmark::State& state, const std::string& text) {
    for (auto _ : state) benchmark::DoNotOptimize(XmlUtil::XmlTextToObject(text));
    state.SetBytesProcessed(static_cast<std::int64_t>(text.size()) * state.iterations());
}

BENCHMARK_CAPTURE(ParseXml, units, TextOf(&MakeUnit));
BENCHMARK_CAPTURE(ReadXmlObjects, units, TextOf(&MakeUnit));
BENCHMARK_CAPTURE(ParseXml, functions, TextOf(&MakeFunction));
BENCHMARK_CAPTURE(ReadXmlObjects, functions, TextOf(&MakeFunction));

}  // namespace
