#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/sdk/SDKEventData.h"
#include "framework/sdk/TaskoTextWriter.h"
#include "framework/sdk/Utils.h"
#include "platform/engine/Application.h"

namespace Global::Common::SDK {
namespace {

using Varnis::ArrayList;
using Varnis::HashMap;
using Varnis::MakeRef;
using Varnis::Text;
using Varnis::Value;

TEST(SDKEventDataTest, KeepsValuesAsTexts) {
    SDKEventData data("");
    EXPECT_EQ(data.Data2String(), "");
    data.Set("text", "x");
    data.Set("number", -7);
    data.Set("flag", true);
    data.Set("interval", SDKPushIntervalType::Hour);
    EXPECT_EQ(data.Data2String(), R"({"text":"x","number":"-7","flag":"1","interval":"5"})");
    data.String2Data(R"({"number":3,"flag":true,"list":[1,"a"],"none":null})");
    EXPECT_EQ(data.Get("number") + data.Get("flag") + data.Get("list") + data.Get("text"), "3True[1,\"a\"]");
    EXPECT_EQ(data.GetAsInt("number"), 3);
    EXPECT_EQ(data.GetAsInt("list"), 0);
    EXPECT_FALSE(data.GetAsBool("flag"));
    EXPECT_THROW(data.Get("none"), Varnis::NullReferenceException);
    EXPECT_EQ(data.String2Data("[1]").AttrMap()->Count(), 0);
    EXPECT_THROW(data.String2Data("{"), Varnis::FormatException);
}

TEST(SDKEventDataTest, NumbersWhatTheGameMakes) {
    SDKEventData first;
    const auto map = MakeRef<SDKEventData::Map>();
    map->Put("a", 1);
    SDKEventData second(map);
    EXPECT_EQ(second.GetAsInt("InstanceKey"), first.GetAsInt("InstanceKey") + 1);
    EXPECT_EQ(map->Count(), 1);
    EXPECT_EQ(SDKEventData("{}").Get("InstanceKey"), "");
    EXPECT_THROW(SDKEventData(Varnis::Ref<SDKEventData::Map>()), Varnis::ArgumentNullException);

    SDKEventData shared;
    shared.CopyFrom(second);
    shared.Set("b", "2");
    EXPECT_EQ(second.Get("b"), "2");
}

TEST(SDKEventDataTest, SignsValuesInTheirOrder) {
    SDKEventData data;
    data.Set("a", "x");
    data.Set("b", 2);
    data.FreshSign();
    const std::string sign = Utils::GenMd5("x|2|");
    EXPECT_EQ(data.Get("sign"), sign);
    data.FreshSign();
    EXPECT_EQ(data.Get("sign"), Utils::GenMd5("x|2|" + sign + "|"));
}

TEST(SDKEventDataTest, LogsNoToken) {
    EXPECT_EQ(WithoutToken(R"({"user_id":"7","user_token":"secret","more":[{"user_token":"secret"}]})"),
              R"({"user_id":"7","more":[{}]})");
    EXPECT_EQ(WithoutToken("user_token=secret"), "");
    EXPECT_EQ(WithoutToken("{ \"a\" : 1 }"), "{ \"a\" : 1 }");
}

TEST(SDKUtilsTest, DigestsAscii) {
    EXPECT_EQ(Utils::GenMd5(""), "D41D8CD98F00B204E9800998ECF8427E");
    EXPECT_EQ(Utils::GenMd5("a\u00e4\U0001F600b"), Utils::GenMd5("a???b"));
}

TEST(SDKUtilsTest, KeepsJsonInThePreferences) {
    Engine::Application application;
    EXPECT_EQ(Utils::LoadPersistence<ArrayList<Value>>("key")->Count(), 0);
    Utils::SavePersistence("key", MakeRef<ArrayList<Value>>(ArrayList<Value>{"a", 1}));
    EXPECT_EQ(application.Preferences().GetText("key"), R"(["a",1])");
    EXPECT_EQ(Utils::LoadPersistence<ArrayList<Value>>("key")->Count(), 2);
    EXPECT_EQ((Utils::LoadPersistence<HashMap<Text, Value>>("key")), nullptr);
    application.Preferences().SetText("key", "[");
    EXPECT_EQ(Utils::LoadPersistence<ArrayList<Value>>("key")->Count(), 0);
}

TEST(TaskoTextWriterTest, LogsWholeLinesAsErrors) {
    Engine::Application application;
    std::string log;
    const auto listening = application.Log().Listen([&](Engine::LogLevel level, const std::string& text) {
        log += (level == Engine::LogLevel::Error ? "error " : "") + text + ";";
    });
    TaskoTextWriter writer;
    writer.Write("a");
    writer.Write("b\n\nc\nd");
    EXPECT_EQ(log, "error ab;error ;error c;");
}

}  // namespace
}  // namespace Global::Common::SDK
