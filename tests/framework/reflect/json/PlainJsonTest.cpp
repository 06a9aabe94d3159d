#include <gtest/gtest.h>
#include <limits>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/reflect/json/PlainJson.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/reflect/json/Farm.schema.h"

using namespace Varnis;
using namespace Samples::Farm;

TEST(PlainJson, IsReadFromOtherPrograms) {
    using Map = Ref<HashMap<Text, Value>>;
    const std::string text =
        R"({"url":"http:\/\/host","version":3,"big":18446744073709551615,"half":-0.5,"on":true,)"
        R"("start":["\u4e00",{}]})";
    const Value value = JsonUtil::FromPlainJson(" " + text + "\n");
    const auto map = value.As<Map>();
    std::string texts;
    for (const auto& [key, member] : *map)
        texts += std::string(key.View()) + "=" + JsonUtil::TextOfJson(member) + "\n";
    EXPECT_EQ(
        texts,
        "url=http://host\nversion=3\nbig=18446744073709551615\nhalf=-0.5\non=True\nstart=[\"一\",{}]\n");
    EXPECT_EQ(JsonUtil::FromPlainJson(R"({"a":1,"a":null})").As<Map>()->Count(), 1);
    EXPECT_TRUE(JsonUtil::FromPlainJson("null").IsNull());
    EXPECT_THROW(JsonUtil::TextOfJson(nullptr), NullReferenceException);
    for (const std::string broken : {"", "{", "{}{}", "[1,]", "\"\xff\"", "1e999"}) {
        EXPECT_THROW(JsonUtil::FromPlainJson(broken), FormatException) << broken;
    }
    EXPECT_THROW(JsonUtil::FromPlainJson(std::string(100'000, '[')), FormatException);
    // The place counts from 1.
    EXPECT_EQ(ErrorOf([] { JsonUtil::FromPlainJson("[1, x]"); }), "No JSON at byte 5");
    EXPECT_EQ(ErrorOf([] { JsonUtil::FromPlainJson("[1, 1e999]"); }), "No JSON at byte 9");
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
    EXPECT_EQ(text, R"({"crop":1,"corner":{"x":0,"y":0},"sown":"2024-02-29T00:00:00","rests":"00:00:00",)"
                    R"("stock":{"a":{"name":"\"Bo\\\u0009\"","hp":7,"tags":["一",null],"km/h":1.5}},)"
                    R"("anything":[true,"Infinity"]})");

    auto fence = MakeRef<Fence>();
    fence->next = fence;
    EXPECT_THROW(JsonUtil::ToPlainJson(Value::OfObject(fence)), Exception);
    fence->next = nullptr;
}
