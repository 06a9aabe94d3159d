/*
 * Checks the exchange of ordinary JSON with other programs and the JSON form used for the
 * program's own files. FromPlainJson turns text into untyped maps, lists and values, and
 * ToPlainJson writes objects without type names. Own files take a second step, in which
 * FromOwnJson or the more lenient FromDamagedJson builds typed objects from those values. That
 * step looks up type names, so the farm types are registered first.
 */
#include <gtest/gtest.h>
#include <limits>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/reflect/json/PlainJson.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/reflect/json/Farm.schema.h"

using namespace Varnis;
using namespace Samples::Farm;

TEST(PlainJson, IsReadFromOtherPrograms) {
    using Map = Ref<HashMap<Text, Value>>;
    // The big number is 2^64 - 1. It does not fit into a signed 64-bit integer, and a double would
    // lose its last digits.
    const std::string text =
        R"({"url":"http:\/\/host","version":3,"big":18446744073709551615,"half":-0.5,"on":true,)"
        R"("start":["\u4e00",{}]})";
    const Value value = JsonUtil::FromPlainJson(" " + text + "\n");
    const auto map = value.As<Map>();
    std::string texts;
    // The comparison depends on the map giving its entries in the order of the text.
    for (const auto& [key, member] : *map)
        texts += std::string(key.View()) + "=" + JsonUtil::TextOfJson(member) + "\n";
    EXPECT_EQ(
        texts,
        "url=http://host\nversion=3\nbig=18446744073709551615\nhalf=-0.5\non=True\nstart=[\"一\",{}]\n");
    // A repeated key is no error here and leaves a single entry.
    EXPECT_EQ(JsonUtil::FromPlainJson(R"({"a":1,"a":null})").As<Map>()->Count(), 1);
    EXPECT_TRUE(JsonUtil::FromPlainJson("null").IsNull());
    EXPECT_THROW(JsonUtil::TextOfJson(nullptr), NullReferenceException);
    for (const std::string broken : {"", "{", "{}{}", "[1,]", "\"\xff\"", "1e999"}) {
        EXPECT_THROW(JsonUtil::FromPlainJson(broken), FormatException) << broken;
    }
    // Must end in an exception and not use up the stack.
    EXPECT_THROW(JsonUtil::FromPlainJson(std::string(100'000, '[')), FormatException);
    // The position counts bytes from 1.
    EXPECT_EQ(ErrorOf([] { JsonUtil::FromPlainJson("[1, x]"); }), "No JSON at byte 5");
    // The number is well formed but too large for a double, and the position is that of its last
    // character.
    EXPECT_EQ(ErrorOf([] { JsonUtil::FromPlainJson("[1, 1e999]"); }), "No JSON at byte 9");
    // The length is given because a view made from the literal alone would end at the zero byte,
    // which is byte 5.
    EXPECT_EQ(ErrorOf([] { JsonUtil::FromPlainJson(std::string_view("[1] \0 [2]", 10)); }),
              "No JSON at byte 5");
}

TEST(PlainJson, IsWhatOtherProgramsRead) {
    auto horse = MakeRef<Horse>();
    horse->name = "\"Bo\\\t\"";
    horse->tags = MakeRef<ArrayList<Text>>(ArrayList<Text>{"一", nullptr});
    horse->speed = 1.5f;
    auto field = MakeRef<Field>();
    field->crop = Crop::Rye;
    field->sown = DateTime(2024, 2, 29);
    field->stock = MakeRef<HashMap<Text, Ref<Animal>>>();
    field->stock->Add("a", horse);
    field->stock->Add("gone", nullptr);
    field->anything =
        MakeRef<ArrayList<Value>>(ArrayList<Value>{true, std::numeric_limits<double>::infinity()});
    const std::string text = JsonUtil::ToPlainJson(Value::OfObject(field));
    // Members that are null are left out, and so is the map entry "gone", but a null in a list
    // stays because it holds a position. JSON has no infinity, so it becomes a text.
    EXPECT_EQ(text, R"({"crop":1,"corner":{"x":0,"y":0},"sown":"2024-02-29T00:00:00","rests":"00:00:00",)"
                    R"("stock":{"a":{"name":"\"Bo\\\u0009\"","hp":7,"tags":["一",null],"km/h":1.5}},)"
                    R"("anything":[true,"Infinity"]})");

    auto fence = MakeRef<Fence>();
    fence->next = fence;
    EXPECT_THROW(JsonUtil::ToPlainJson(Value::OfObject(fence)), Exception);
    fence->next = nullptr;
}

TEST(PlainJson, OwnFilesComeBackAsTheyWere) {
    static const auto& farm = *new Assembly("farm", {FarmTypes()});
    ReflectionUtil::RegistAssembly(farm);
    auto horse = MakeRef<Horse>();
    horse->name = "\"一\"\n";
    horse->speed = 1.5f;
    auto field = MakeRef<Field>();
    field->crop = Crop::Rye;
    field->corner = {3, -0.5f};
    field->sown = DateTime(2024, 2, 29, 1, 2, 3, 4, DateTimeKind::Utc);
    // The same horse is stored in two fields, and its class must survive in both.
    field->extra = field->owner = horse;
    field->soil = MakeRef<Array<std::uint8_t>>(2);
    field->stock = MakeRef<HashMap<Text, Ref<Animal>>>();
    field->stock->Add("a", MakeRef<Animal>());
    field->prices = MakeRef<HashMap<std::int32_t, Place>>();
    field->prices->Add(-7, {1, 2});
    const std::string text = JsonUtil::ToOwnJson(field);
    const auto read = [](std::string_view json) {
        return JsonUtil::FromOwnJson(JsonUtil::FromPlainJson(json), TypeOf<Field>()).As<Ref<Field>>();
    };
    const Ref<Field> again = read(text);
    EXPECT_EQ(JsonUtil::ToOwnJson(again), text);
    EXPECT_EQ(again->sown, field->sown);
    EXPECT_EQ(again->owner.Cast<Horse>()->speed, 1.5f);
    EXPECT_EQ(again->extra.As<Ref<Horse>>()->name, horse->name);

    EXPECT_EQ(read(R"({"owner":{"old":1}})")->owner->hp, 7) << "a new member has its default";
    // A value of an unknown type is kept as it was read, so saving the file again does not lose
    // it.
    const std::string unknown = R"({"extra":{"@type":"Gone","x":1}})";
    EXPECT_NE(JsonUtil::ToOwnJson(read(unknown)).find(R"("extra":{"@type":"Gone","x":1})"),
              std::string::npos);
    // In order: no such crop, a number for an object, a value above the 255 of a byte, and a list
    // for a map.
    for (const char* misfit : {R"({"crop":"x"})", R"({"owner":3})", R"({"soil":[256]})", R"({"stock":[]})"})
        EXPECT_THROW(read(misfit), Exception) << misfit;
    const Value damaged = JsonUtil::FromPlainJson(R"({"crop":"x","owner":{"hp":{},"name":"Fury"}})");
    // Members that do not fit are passed over one by one: hp keeps its default of 7, while the
    // name beside it is still read.
    const auto rest = JsonUtil::FromDamagedJson(damaged, TypeOf<Field>()).As<Ref<Field>>();
    EXPECT_EQ(rest->owner->name, "Fury");
    EXPECT_EQ(rest->owner->hp, 7);
}
