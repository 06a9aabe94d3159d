#include <benchmark/benchmark.h>
#include <string>

#include "framework/core/types/Assembly.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/reflect/xml/XmlObjects.h"
#include "tests/framework/reflect/xml/Bindings.schema.cpp"
#include "tests/framework/reflect/xml/Shop.schema.cpp"

using namespace Varnis;

namespace {

constexpr int Count = 100;

// Records of single values.
Ref<Samples::Xml::Shop> MakeShop() {
    using namespace Samples::Xml;
    const auto shop = MakeRef<Shop>();
    shop->items = MakeRef<ArrayList<Ref<Item>>>();
    for (int i = 0; i < Count; ++i) {
        const auto item = MakeRef<Item>();
        item->name = "sword number " + std::to_string(i);
        item->price = 37 * i;
        item->count = i % 10;
        item->kind = Kind::Weapon;
        item->position = {0.25F * static_cast<float>(i), -12.5F};
        item->tags = MakeRef<ArrayList<Text>>(std::initializer_list<Text>{"sharp", "heavy"});
        item->visible = true;
        item->weight = 1.5F;
        shop->items->Add(item);
    }
    return shop;
}

// Maps, lists and texts.
Ref<Samples::Functions::AffectBindings> MakeBindings() {
    using namespace Samples::Functions;
    const auto bindings = MakeRef<AffectBindings>();
    for (int i = 0; i < Count; ++i) {
        const auto function = MakeRef<AffectBindingTemplate>();
        function->FuncID = "talent_" + std::to_string(1000 + i);
        for (const char* type : {"Game.Zone.Data.SkillTemplate", "Game.Zone.Data.BuffTemplate"}) {
            const auto templates = MakeRef<HashMap<Text, Ref<AffectFieldsUsage>>>();
            for (int id = 0; id < 2; ++id) {
                const auto usage = MakeRef<AffectFieldsUsage>();
                usage->TemplateID = std::to_string(20000 + i * 10 + id);
                usage->FieldsUsage->Add("Launch;Attack;Damage;Power <- Power+");
                usage->FieldsUsage->Add("Launch;Buffs;2;LifeTimeMS <- LifeTimeMS+");
                templates->Add(usage->TemplateID, usage);
            }
            function->TypeTemplateIDAffects->Add(type, templates);
        }
        bindings->FuncIDAffects->Add(function->FuncID, function);
    }
    return bindings;
}

std::string TextOf(const Value& data) {
    static const auto& assembly = *new Assembly("benchmark", {ShopTypes(), BindingsTypes()});
    ReflectionUtil::RegistAssembly(assembly);
    return XmlUtil::ObjectToXmlString(data);
}

// The yardstick.
void ParseXml(benchmark::State& state, const std::string& text) {
    for (auto _ : state) {
        pugi::xml_document doc;
        doc.load_buffer(text.data(), text.size());
        benchmark::DoNotOptimize(doc.first_child());
    }
    state.SetBytesProcessed(static_cast<std::int64_t>(text.size()) * state.iterations());
}

void ReadObjects(benchmark::State& state, const std::string& text) {
    for (auto _ : state) benchmark::DoNotOptimize(XmlUtil::XmlTextToObject(text));
    state.SetBytesProcessed(static_cast<std::int64_t>(text.size()) * state.iterations());
}

BENCHMARK_CAPTURE(ParseXml, records, TextOf(MakeShop()));
BENCHMARK_CAPTURE(ReadObjects, records, TextOf(MakeShop()));
BENCHMARK_CAPTURE(ParseXml, texts, TextOf(MakeBindings()));
BENCHMARK_CAPTURE(ReadObjects, texts, TextOf(MakeBindings()));

}  // namespace
