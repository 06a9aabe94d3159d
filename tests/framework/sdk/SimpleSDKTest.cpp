#include <chrono>
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/sdk/SDKKey.h"
#include "framework/sdk/SimpleAndroid.h"
#include "framework/sdk/SimpleSDK.h"
#include "framework/sdk/Utils.h"
#include "platform/engine/Application.h"
#include "platform/publisher/SdkStandIn.h"

namespace Global::Common::SDK {
namespace {

using namespace std::chrono_literals;
using Publisher::JavaTable;
using Publisher::SdkStandIn;
using Varnis::MakeRef;
using Varnis::Ref;
using Lines = std::vector<std::string>;

// An application with a Java side. Keeps what is logged and shown.
class SimpleSDKTest : public testing::Test {
protected:
    void Start(std::shared_ptr<Engine::IJavaSide> java, bool isDebugBuild = false) {
        application.emplace(Engine::Application::Settings{
            .isDebugBuild = isDebugBuild, .java = std::move(java), .show = [this](const std::string& line) {
                shown.push_back(line);
            }});
        logging = application->Log().Listen([this](Engine::LogLevel level, const std::string& text) {
            (level == Engine::LogLevel::Error ? errors : log).push_back(text);
        });
    }
    void Frame() { application->Loop().Step(10ms); }

    // Returns a handler that writes down the events.
    EventCallback Handler(std::string name) {
        return [this, name](const Ref<SDKEventArgs>& event) {
            heard.push_back(name + " " + (event ? event->ToString() : "null"));
        };
    }

    Lines log, errors, shown, heard;
    std::optional<Engine::Application> application;
    Varnis::Subscription logging;
};

TEST_F(SimpleSDKTest, ConsentLoginAndPaymentCanBePlayed) {
    Start(std::make_shared<SdkStandIn>());
    SimpleSDK& sdk = SimpleSDK::Instance();
    std::string player, token, orders;
    int consents = 0;
    sdk.Subscribe(SDKEventType::PrivacyApply, [&](const auto&) { ++consents; });
    sdk.Subscribe(SDKEventType::LoginSuccess, [&](const Ref<SDKEventArgs>& event) {
        player = event->Data->Get(SDKKey::UserId);
        token = event->Data->Get(SDKKey::UserToken);
    });
    sdk.Subscribe(SDKEventType::PayResult, [&](const Ref<SDKEventArgs>& event) {
        orders += event->Data->Get(SDKKey::PayOrderID) + " " + event->Data->Get(SDKKey::SDKOrderID) + " " +
                  event->Data->Get("SDKEventType");
    });
    sdk.Subscribe(SDKEventType::InitComplete, Handler("init"));

    EXPECT_FALSE(sdk.PrivacyApplied());
    Frame();
    EXPECT_EQ(consents, 1);
    EXPECT_TRUE(sdk.PrivacyApplied() && sdk.IsGameReady());
    sdk.InitSDK();
    sdk.Login(true);
    Frame();
    EXPECT_EQ(heard.size(), 1);
    EXPECT_TRUE(player.starts_with("player-")) << player;
    EXPECT_NE(token, "");
    const auto item = MakeRef<SDKEventData::Map>();
    item->Put(SDKKey::PayOrderID, "order 7");
    item->Put(SDKKey::PayProductName, "hat");
    sdk.Pay(item, nullptr);
    Frame();
    EXPECT_EQ(orders, "order 7 paid-order 7 7");
    EXPECT_EQ(shown,
              (Lines{"publisher: asks for consent to the privacy terms", "publisher: asks who is playing",
                     "publisher: payment for hat", "publisher: asks for the payment"}));
    EXPECT_EQ(errors, Lines{});
    for (const std::string& line : log) EXPECT_EQ(line.find(token), std::string::npos) << line;
}

TEST_F(SimpleSDKTest, TheStandInKnowsEveryMethod) {
    const auto standIn = std::make_shared<SdkStandIn>();
    Start(standIn);
    SimpleAndroid sdk(*standIn);
    SDKEventData empty("{}");
    sdk.ShowLogin("guest");
    EXPECT_EQ(sdk.LoginState(), 1);
    const std::string account = sdk.GetUserInfo()->Get(SDKKey::UserId);
    const std::string token = sdk.GetUserInfo()->Get("user_token");
    EXPECT_EQ(sdk.AppID(), 160);
    EXPECT_EQ(sdk.Channel(), 1);
    sdk.SwitchAccount();
    // The stand-in has a single account, so switching changes nothing.
    EXPECT_EQ(sdk.GetUserInfo()->Get(SDKKey::UserId), account);
    EXPECT_EQ(sdk.GetUserInfo()->Get("user_token"), token);
    sdk.ShowLogout();
    EXPECT_EQ(sdk.LoginState(), 0);
    sdk.SetPlayerInfo(empty);
    sdk.PayItem(empty);
    sdk.ShowShare(empty);
    sdk.CopyClipboard(empty);
    sdk.DoAction("some", empty);
    sdk.OpenUrl("http://host", "agent");
    sdk.ShowUserCenter();
    sdk.HideUserCenter();
    sdk.ShowToolBar();
    sdk.HideToolBar();
    sdk.DoSupport();
    sdk.IsHasRequest("share");
    EXPECT_NE(sdk.DoPhoneInfo(), "");
    sdk.Destroy();
    sdk.ExitGame();
    EXPECT_EQ(errors, Lines{});
}

// An account without its token cannot log in any more, so the next login creates a new one.
TEST_F(SimpleSDKTest, WhoseTokenIsLostIsSomebodyNew) {
    const auto standIn = std::make_shared<SdkStandIn>();
    Start(standIn);
    SimpleAndroid sdk(*standIn);
    sdk.ShowLogin("");
    const std::string account = sdk.GetUserInfo()->Get(SDKKey::UserId);
    sdk.ShowLogout();
    application->Secrets().Remove("publisher's token of " + account);
    sdk.ShowLogin("");
    EXPECT_NE(SimpleAndroid(*standIn).GetUserInfo()->Get(SDKKey::UserId), account);
}

TEST_F(SimpleSDKTest, ThePlayerMayTakeTheirTime) {
    const auto standIn = std::make_shared<SdkStandIn>(nullptr);
    Start(standIn);
    SimpleSDK& sdk = SimpleSDK::Instance();
    sdk.Subscribe(SDKEventType::PrivacyApply, Handler("consent"));
    for (int i = 0; i < 3; ++i) {
        EXPECT_FALSE(sdk.PrivacyApplied());
        Frame();
    }
    EXPECT_EQ(heard, Lines{});
    EXPECT_EQ(shown.size(), 1);
    standIn->AcceptPrivacy();
    standIn->AcceptPrivacy();
    standIn->Pay();
    Frame();
    EXPECT_EQ(heard.size(), 1);
    EXPECT_TRUE(sdk.PrivacyApplied());
}

TEST_F(SimpleSDKTest, DeliversEventsToTheirSubscribers) {
    Start(std::make_shared<SdkStandIn>());
    SimpleSDK& sdk = SimpleSDK::Instance();
    const EventCallback first = Handler("first"), second = Handler("second");
    sdk.Subscribe(SDKEventType::Logout, first);
    sdk.Subscribe(SDKEventType::Logout, [](const auto&) { throw Varnis::FormatException("broken handler"); });
    sdk.Subscribe(SDKEventType::Logout, second);
    sdk.Subscribe(SDKEventType::ReLogin, first);
    sdk.Subscribe(SDKEventType::ReLogin, second);
    const auto fire = [&](const std::string& message) {
        heard.clear();
        errors.clear();
        sdk.Fire(message);
        return heard.size();
    };
    EXPECT_EQ(fire(R"({"SDKEventType":"5","a":1})"), 2);
    EXPECT_TRUE(heard[0].starts_with(R"(first {"SDKEventType":"5","a":1,"InstanceKey":")")) << heard[0];
    EXPECT_TRUE(heard[1].starts_with("second"));
    EXPECT_EQ(fire(R"({"SDKEventType":6})"), 1);
    EXPECT_EQ(errors, Lines{"broken handler"});
    EXPECT_EQ(fire(R"({"SDKEventType":8})"), 0);
    EXPECT_EQ(errors, Lines{});
    for (const char* broken : {"", "[]", "{}", R"({"SDKEventType":null})", R"({"SDKEventType":"x"})"}) {
        EXPECT_EQ(fire(broken), 0);
        EXPECT_EQ(errors.size(), 1) << broken;
    }
    sdk.UnSubscribe(SDKEventType::ReLogin, first);
    EXPECT_EQ(fire(R"({"SDKEventType":5})"), 1);
    sdk.UnSubscribe(SDKEventType::PayResult, first);
    EXPECT_EQ(errors.size(), 1);
}

TEST_F(SimpleSDKTest, WithoutAJavaSideTheGameGoesOnAlone) {
    Start(nullptr);
    SimpleSDK& sdk = SimpleSDK::Instance();
    EXPECT_TRUE(sdk.PrivacyApplied() && sdk.IsGameReady());
    sdk.Subscribe(SDKEventType::InitComplete, Handler("init"));
    EXPECT_EQ(heard, Lines{"init null"});
    sdk.ShowAgreementPrivacyUrl();
    EXPECT_EQ(shown, Lines{"browser: http://127.0.0.1:8080/agreements/privacy.html"});
}

TEST_F(SimpleSDKTest, KeepsOrdersUntilTheyAreSettled) {
    Start(nullptr);
    SimpleSDK& sdk = SimpleSDK::Instance();
    EXPECT_EQ(sdk.GetOrderList("me"), Lines{});
    for (const char* order : {"a", "b", "a"}) sdk.SaveOrder("me", order);
    sdk.SaveOrder("you", "c");
    EXPECT_EQ(sdk.GetOrderList("me"), (Lines{"a", "b"}));
    sdk.RemoveOrder("me", "a");
    sdk.RemoveOrder("me", "z");
    EXPECT_EQ(application->Preferences().GetText("me-order.db"), R"(["b"])");
}

// A Java side that writes down each call and gives prepared answers.
class RecordingJava final : public Engine::IJavaSide {
public:
    RecordingJava(Lines& calls, const std::map<std::string, Engine::JavaValue>& answers) {
        const auto record = [&calls](const std::string& method, Engine::JavaValue answer) {
            return [&calls, method, answer](JavaTable::Arguments arguments) {
                std::string call = method;
                for (const auto& argument : arguments) {
                    const auto* text = std::get_if<std::string>(&argument);
                    const auto* flag = std::get_if<bool>(&argument);
                    call += " " + (text != nullptr   ? "'" + *text + "'"
                                   : flag != nullptr ? std::string(*flag ? "true" : "false")
                                                     : std::to_string(std::get<std::int32_t>(argument)));
                }
                calls.push_back(call);
                return answer;
            };
        };
        JavaTable::Methods methods;
        for (const auto& [method, answer] : answers) methods[method] = record(method, answer);
        const auto sdk = std::make_shared<JavaTable>(methods);
        const auto notification =
            std::make_shared<JavaTable>(JavaTable::Methods{{"unRegister", record("unRegister", {})}});
        const auto context = std::make_shared<JavaTable>(JavaTable::Methods(),
                                                         JavaTable::Fields{{"notification", notification}});
        const auto activity = std::make_shared<JavaTable>(
            JavaTable::Methods(), JavaTable::Fields{{"sdk", sdk}, {"context", context}});
        player_ = JavaTable::MakeClass({{"currentActivity", activity}});
    }

    std::shared_ptr<Engine::IJavaClass> OpenClass(std::string_view) override { return player_; }
    std::shared_ptr<Engine::IJavaObject> MakeListener(std::string_view, Listener) override {
        return std::make_shared<JavaTable>(JavaTable::Methods());
    }

private:
    std::shared_ptr<Engine::IJavaClass> player_;
};

TEST_F(SimpleSDKTest, CallsTheMethodsOfTheSdk) {
    const Engine::JavaValue none, text("answer"), yes(true);
    Lines calls;
    const auto java = std::make_shared<RecordingJava>(
        calls,
        std::map<std::string, Engine::JavaValue>{{"callInit", none},
                                                 {"callLogin", none},
                                                 {"OpenUrl", none},
                                                 {"callLogout", none},
                                                 {"callSwitchAccount", none},
                                                 {"callPersonCenter", none},
                                                 {"callHidePersonCenter", none},
                                                 {"callToolBar", none},
                                                 {"callHideToolBar", none},
                                                 {"callPayItem", text},
                                                 {"callLoginState", 3},
                                                 {"cllShare", none},
                                                 {"callUserData", R"({"user_id":"7"})"},
                                                 {"callPlatformData", R"({"app_id":"12","channel_id":"x"})"},
                                                 {"callCopyClipboard", none},
                                                 {"callIsHasRequest", yes},
                                                 {"callDestroy", none},
                                                 {"callExitGame", yes},
                                                 {"callAnyFunction", text},
                                                 {"callPhoneInfo", text},
                                                 {"callSupport", none},
                                                 {"callIsGameReady", yes}});
    Start(java);
    SimpleAndroid sdk(*java);
    SDKEventData empty("{}"), data(R"({"a":1})");
    const std::pair<std::function<void()>, std::string> cases[] = {
        {[&] { sdk.InitSDK(); }, "callInit"},
        {[&] { sdk.ShowLogin(true); }, "callLogin true"},
        {[&] { sdk.ShowLogin("guest"); }, "callLogin 'guest'"},
        {[&] { sdk.OpenUrl("http://host", "agent"); }, "OpenUrl 'http://host' 'agent'"},
        {[&] { sdk.ShowLogout(); }, "callLogout"},
        {[&] { sdk.SwitchAccount(); }, "callSwitchAccount"},
        {[&] { sdk.ShowUserCenter(); }, "callPersonCenter"},
        {[&] { sdk.HideUserCenter(); }, "callHidePersonCenter"},
        {[&] { sdk.ShowToolBar(); }, "callToolBar"},
        {[&] { sdk.HideToolBar(); }, "callHideToolBar"},
        {[&] { EXPECT_EQ(sdk.PayItem(empty), "answer"); }, "callPayItem ''"},
        {[&] { EXPECT_EQ(sdk.LoginState(), 3); }, "callLoginState"},
        {[&] { sdk.ShowShare(data); }, "cllShare '{\"a\":1}'"},
        {[&] { sdk.SetPlayerInfo(data); }, "callUserData '{\"a\":1}'"},
        {[&] { EXPECT_EQ(sdk.GetUserInfo()->Get("user_id"), "7"); }, "callUserData"},
        {[&] { EXPECT_EQ(sdk.AppID(), 12); }, "callPlatformData"},
        // The channel came with the answer to the last call.
        {[&] { EXPECT_EQ(sdk.Channel(), 0); }, ""},
        {[&] { sdk.CopyClipboard(data); }, "callCopyClipboard '{\"a\":1}'"},
        {[&] { EXPECT_TRUE(sdk.IsHasRequest("share")); }, "callIsHasRequest 'share'"},
        {[&] { sdk.Destroy(); }, "callDestroy"},
        {[&] { sdk.ExitGame(); }, "callExitGame"},
        {[&] { EXPECT_EQ(sdk.DoAnyFunction("do", data), "answer"); }, "callAnyFunction 'do' '{\"a\":1}'"},
        {[&] { EXPECT_EQ(sdk.DoPhoneInfo(), "answer"); }, "callPhoneInfo"},
        {[&] { sdk.DoSupport(); }, "callSupport"},
        {[&] { EXPECT_TRUE(sdk.PrivacyApplied()); }, "callIsGameReady"},
        {[&] { EXPECT_TRUE(sdk.IsGameReady()); }, "callIsGameReady"},
    };
    for (const auto& [call, expected] : cases) {
        calls.clear();
        call();
        EXPECT_EQ(calls, expected.empty() ? Lines{} : Lines{expected});
    }
    EXPECT_EQ(errors, Lines{});

    calls.clear();
    SimpleSDK& facade = SimpleSDK::Instance();
    const EventCallback handler = Handler("share");
    facade.Subscribe(SDKEventType::ShareResult, handler);
    facade.Subscribe(SDKEventType::ShareResult, handler);
    facade.UnSubscribe(SDKEventType::ShareResult, handler);
    EXPECT_EQ(calls, Lines{});
    facade.UnSubscribe(SDKEventType::ShareResult, handler);
    EXPECT_EQ(calls, Lines{"unRegister 10"});
    const auto info = MakeRef<GamePlayerInfo>();
    info->name = "me";
    facade.UpdatePlayerInfo(info);
    EXPECT_TRUE(calls.back().starts_with(R"(callUserData '{"uuid":"","name":"me","ServerID":"1")"))
        << calls.back();
    EXPECT_TRUE(calls.back().ends_with(R"("Friendlist":"无","IsCreate":false}')"));
    calls.clear();
    for (int i = 0; i < 2; ++i) Utils::SDKFireCustom(SDKKey::EventOneLoadStart);
    ASSERT_EQ(calls.size(), 1);
    EXPECT_NE(calls[0].find(R"("event_name":"eventOneLoadStart"})"), std::string::npos) << calls[0];
}

TEST_F(SimpleSDKTest, AFailedCallGivesAnEmptyAnswer) {
    Lines calls;
    const auto java = std::make_shared<RecordingJava>(
        calls,
        std::map<std::string, Engine::JavaValue>{{"callPlatformData", "no JSON"}, {"callLoginState", true}});
    Start(java, true);
    SimpleAndroid sdk(*java);
    EXPECT_EQ(sdk.AppID(), 0);
    EXPECT_EQ(sdk.LoginState(), 0);
    EXPECT_FALSE(sdk.IsGameReady());
    sdk.ShowLogin(false);
    EXPECT_EQ(errors.size(), 4);
    sdk.OpenUrl("", "agent");
    EXPECT_EQ(log, (Lines{"Call SDK com.mardo.sdk.MainActivity string callPlatformData()",
                          "Call SDK com.mardo.sdk.MainActivity void callLogin(False)",
                          "Call SDK com.mardo.sdk.MainActivity void OpenUrl(, agent)"}));
    // The SDK cannot end the game here, so the game ends by itself.
    sdk.ExitGame();
    application->Loop().Run();
    EXPECT_EQ(application->Loop().FrameNumber(), 0);
}

}  // namespace
}  // namespace Global::Common::SDK
