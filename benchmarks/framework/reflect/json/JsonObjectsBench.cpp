/*
 * Compares JsonUtil, which reads JSON into described objects, with a parser that builds a generic
 * tree. Both get the same text, which JsonUtil has encoded beforehand: a list of skills with many
 * single values, or a map of lists of texts. The description of Skill, with a name, an accessor
 * and an offset for each field, lets JsonUtil handle the type without code of its own for it.
 */
#include <benchmark/benchmark.h>
#include <cstddef>
#include <nlohmann/json.hpp>
#include <string>

#include "framework/core/types/Assembly.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/Generated.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/reflect/json/JsonUtil.h"

#pragma GCC diagnostic ignored "-Winvalid-offsetof"

using namespace Varnis;

namespace Samples {

struct Skill : Object {
    std::int32_t Level = 0;
    std::int64_t Experience = 0;
    bool IsActive = false;
    float Range = 0;
    Text Name;
    Ref<ArrayList<std::int32_t>> Costs;

    const TypeInfo& GetType() const override;
};

}  // namespace Samples
DESCRIBE_TYPE(Samples::Skill);

using Samples::Skill;

const TypeInfo& TypeEntry<Skill>::Get() {
    static constexpr FieldInfo fields[] = {
        {"Level", &AccessTo<std::int32_t>, offsetof(Skill, Level)},
        {"Experience", &AccessTo<std::int64_t>, offsetof(Skill, Experience)},
        {"IsActive", &AccessTo<bool>, offsetof(Skill, IsActive)},
        {"Range", &AccessTo<float>, offsetof(Skill, Range)},
        {"Name", &AccessTo<Text>, offsetof(Skill, Name)},
        {"Costs", &AccessTo<Ref<ArrayList<std::int32_t>>>, offsetof(Skill, Costs)},
    };
    // Never deleted, so the reference stays valid while other statics are destroyed at exit.
    static const auto& type = *new TypeInfo(
        {.FullName = "Samples.Skill", .Fields = fields, .Create = &NewClass<Skill>, .IsData = true});
    return type;
}
const TypeInfo& Skill::GetType() const {
    return TypeOf<Skill>();
}

namespace {

// Skills as JSON: objects that consist mostly of single values.
std::string Skills() {
    // This function runs again for every run of a benchmark that takes its text. The static keeps
    // it to one assembly, which is registered before the list is encoded.
    static const auto& assembly = *new Assembly("benchmark of JSON", {Types<Skill>});
    ReflectionUtil::RegistAssembly(assembly);
    const auto list = MakeRef<ArrayList<Ref<Skill>>>();
    for (int i = 0; i < 100; ++i) {
        const auto skill = MakeRef<Skill>();
        skill->Level = i;
        skill->Experience = 1000 * i;
        skill->IsActive = true;
        // Quarters are exact in binary, so the numbers are short as text: skill 3 has 0.75.
        skill->Range = 0.25F * static_cast<float>(i);
        skill->Name = "skill number " + std::to_string(i);
        skill->Costs = MakeRef<ArrayList<std::int32_t>>(std::initializer_list<std::int32_t>{i, 20, 300});
        list->Add(skill);
    }
    return JsonUtil::EncodeObject(list);
}

// A map of lists of texts as JSON, in the script of `text`.
std::string Texts(const char* text) {
    // Holds 100 keys with four equal texts each, so 400 texts make up most of the bytes.
    const auto map = MakeRef<HashMap<Text, Ref<ArrayList<Text>>>>();
    for (int i = 0; i < 100; ++i)
        map->Add("text_" + std::to_string(i),
                 MakeRef<ArrayList<Text>>(std::initializer_list<Text>{text, text, text, text}));
    return JsonUtil::EncodeObject(map);
}

// The yardstick: a parser that makes a generic tree. The texts contain no quotes, which it could not read in
// our JSON.
void ParseJson(benchmark::State& state, const std::string& text) {
    // The tree is also destroyed within the iteration, so the time includes freeing it.
    for (auto _ : state) benchmark::DoNotOptimize(nlohmann::json::parse(text));
    state.SetBytesProcessed(static_cast<std::int64_t>(text.size()) * state.iterations());
}

void ReadJsonObjects(benchmark::State& state, const std::string& text) {
    for (auto _ : state) benchmark::DoNotOptimize(JsonUtil::DecodeObject(text));
    // Counts bytes of input, which makes the rates comparable with those of ParseJson for the same
    // text.
    state.SetBytesProcessed(static_cast<std::int64_t>(text.size()) * state.iterations());
}

// The macro evaluates Skills() at each run of the benchmark, before the timed loop, so encoding is
// not measured.
BENCHMARK_CAPTURE(ParseJson, skills, Skills());
BENCHMARK_CAPTURE(ReadJsonObjects, skills, Skills());
BENCHMARK_CAPTURE(ParseJson, english, Texts("Launch;Attack;Damage;Power <- Power+"));
BENCHMARK_CAPTURE(ReadJsonObjects, english, Texts("Launch;Attack;Damage;Power <- Power+"));
// These 16 characters take 48 bytes in UTF-8, while the English text has 36 characters of one byte
// each.
BENCHMARK_CAPTURE(ParseJson, chinese, Texts("已删除无用的类型已删除无用的字段"));
BENCHMARK_CAPTURE(ReadJsonObjects, chinese, Texts("已删除无用的类型已删除无用的字段"));

}  // namespace
