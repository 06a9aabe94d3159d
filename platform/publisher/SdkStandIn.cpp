#include "platform/publisher/SdkStandIn.h"

#include <nlohmann/json.hpp>
#include <random>
#include <utility>

#include "platform/engine/Application.h"
#include "platform/publisher/JavaNames.h"
#include "platform/publisher/PackageFiles.h"

namespace Publisher {

namespace {

using Engine::JavaValue;
using nlohmann::json;
using Arguments = JavaTable::Arguments;

enum Event {
    kPrivacyApply = 2,
    kInitComplete = 3,
    kLoginSuccess = 4,
    kLogout = 6,
    kPayResult = 7,
    kShareResult = 10
};

constexpr std::string_view kAccountKey = "publisher_account";

void Send(Event event, json data = json::object()) {
    data["SDKEventType"] = event;
    Engine::Application::Current().Scenes().Send("Global.Common.SDK.SimpleSDK", "Fire", data.dump());
}

void Show(const std::string& line) {
    Engine::Application::Current().Show("publisher: " + line);
}

std::string TextAt(Arguments arguments, std::size_t index) {
    const auto* text = index < arguments.size() ? std::get_if<std::string>(&arguments[index]) : nullptr;
    if (text == nullptr) throw Engine::JavaError("The method expects another argument");
    return *text;
}

// A member of an argument that holds a JSON object, as a text; empty without one.
std::string MemberAt(Arguments arguments, std::size_t index, const char* member) {
    const json data = json::parse(TextAt(arguments, index), nullptr, false);
    const auto found = data.is_object() ? data.find(member) : data.end();
    if (found == data.end()) return "";
    return found->is_string() ? found->get<std::string>() : found->dump();
}

// A method that only shows something.
std::function<JavaValue(Arguments)> Showing(std::string line) {
    return [line = std::move(line)](Arguments) -> JavaValue {
        Show(line);
        return {};
    };
}

// Random letters for names and tokens, from a source that cannot be predicted.
std::string DrawLetters(std::size_t count) {
    constexpr std::string_view kLetters = "abcdefghijkmnpqrstuvwxyz23456789";
    std::random_device random;
    std::string letters;
    while (letters.size() < count) letters += kLetters[random() % kLetters.size()];
    return letters;
}

std::string TokenName(const std::string& userId) {
    return "publisher's token of " + userId;
}
// The account of this machine's player, which a secret token protects. When the token can no longer be read,
// the account is lost, and the player gets a new one.
std::string OwnAccount() {
    Engine::Preferences& preferences = Engine::Application::Current().Preferences();
    const Engine::Secrets& secrets = Engine::Application::Current().Secrets();
    if (secrets.Get(TokenName(preferences.GetText(kAccountKey))).empty())
        preferences.SetText(kAccountKey, "player-" + DrawLetters(8));
    return preferences.GetText(kAccountKey);
}
std::string TokenOf(const std::string& userId) {
    Engine::Secrets& secrets = Engine::Application::Current().Secrets();
    const std::string name = TokenName(userId);
    if (secrets.Get(name).empty()) secrets.Set(name, DrawLetters(32));
    return secrets.Get(name);
}

json UserData(const std::string& userId) {
    return {{"user_id", userId}, {"user_name", userId}, {"user_token", TokenOf(userId)}};
}

}  // namespace

void SdkStandIn::AgreeToAll(SdkStandIn& sdk, Screen screen) {
    switch (screen) {
        case Screen::Privacy:
            return sdk.AcceptPrivacy();
        case Screen::Login:
            return sdk.LogIn(OwnAccount());
        case Screen::Payment:
            return sdk.Pay();
    }
}

SdkStandIn::SdkStandIn(Player player, FontSource font)
    : player_(std::move(player)),
      playerClass_([this] {
          const auto object = [](JavaTable::Methods methods, JavaTable::Fields fields) {
              return std::make_shared<JavaTable>(std::move(methods), std::move(fields));
          };
          const auto notification = object({{"unRegister", [](Arguments) { return JavaValue(); }}}, {});
          const auto context = object({}, {{"notification", notification}});
          const auto activity = object({}, {{"sdk", object(Methods(), {})}, {"context", context}});
          return JavaTable::MakeClass({{"currentActivity", activity}});
      }()),
      systemLetters_(PlaySystemLetters(std::move(font))) {}

std::shared_ptr<Engine::IJavaClass> SdkStandIn::OpenClass(std::string_view name) {
    if (name == kPlayerClass) return playerClass_;
    if (name == kPackageFilesClass) return PlayPackageFiles();
    if (name == kSystemLettersClass) return systemLetters_;
    throw Engine::JavaError("There is no class " + std::string(name));
}

std::shared_ptr<Engine::IJavaObject> SdkStandIn::MakeListener(std::string_view interfaceName,
                                                              Listener listener) {
    if (interfaceName != kListenerInterface) {
        throw Engine::JavaError("There is no interface " + std::string(interfaceName));
    }
    return std::make_shared<JavaTable>(
        JavaTable::Methods{{"callback", [listener = std::move(listener)](Arguments arguments) {
                                listener("callback", arguments);
                                return JavaValue();
                            }}});
}

JavaTable::Methods SdkStandIn::Methods() {
    return {
        {"callInit",
         [](Arguments) {
             Send(kInitComplete);
             return JavaValue();
         }},
        {"callIsGameReady",
         [this](Arguments) {
             const bool isReady = isPrivacyAccepted_;
             if (!std::exchange(hasAskedForConsent_, true) && !isReady) Open(Screen::Privacy);
             return JavaValue(isReady);
         }},

        {"callLogin",
         [this](Arguments) {
             Open(Screen::Login);
             return JavaValue();
         }},
        {"callLogout",
         [this](Arguments) {
             LogOut();
             return JavaValue();
         }},
        {"callSwitchAccount",
         [this](Arguments) {
             LogOut();
             Open(Screen::Login);
             return JavaValue();
         }},
        {"callLoginState", [this](Arguments) { return JavaValue(userId_.empty() ? 0 : 1); }},
        // Without an argument, it returns the data of the account; with one, it receives the game's data of
        // the player.
        {"callUserData",
         [this](Arguments arguments) {
             if (arguments.empty()) return JavaValue(UserData(userId_).dump());
             Show("player " + MemberAt(arguments, 0, "name"));
             return JavaValue();
         }},

        {"callPayItem",
         [this](Arguments arguments) {
             order_ = {MemberAt(arguments, 0, "cpOrderId"), MemberAt(arguments, 0, "productName"),
                       MemberAt(arguments, 0, "amount")};
             Show("payment for " + order_.Product);
             Open(Screen::Payment);
             return JavaValue("");
         }},

        {"callPlatformData",
         [](Arguments) {
             return JavaValue(json{{"app_id", "160"}, {"channel_id", "1"}}.dump());
         }},
        {"callPhoneInfo",
         [](Arguments) {
             return JavaValue(json{{"phone_model", "none"}, {"network_type", "local"}}.dump());
         }},
        {"callIsHasRequest",
         [this](Arguments arguments) { return JavaValue(HasSupport && TextAt(arguments, 0) == "support"); }},
        {"callAnyFunction",
         [](Arguments arguments) {
             Show(TextAt(arguments, 0) + " " + MemberAt(arguments, 1, "event_name"));
             return JavaValue("");
         }},
        // False: the SDK shows no dialog, and the game quits by itself.
        {"callExitGame", [](Arguments) { return JavaValue(false); }},
        {"callDestroy", Showing("end")},

        {"OpenUrl",
         [](Arguments arguments) {
             Engine::Application::Current().OpenAddress(TextAt(arguments, 0));
             return JavaValue();
         }},
        {"cllShare",
         [](Arguments) {
             Show("share");
             Send(kShareResult);
             return JavaValue();
         }},
        {"callCopyClipboard", Showing("copy to the clipboard")},
        {"callPersonCenter", Showing("user centre")},
        {"callHidePersonCenter", Showing("no user centre")},
        {"callToolBar", Showing("tool bar")},
        {"callHideToolBar", Showing("no tool bar")},
        {"callSupport", Showing("customer support")},
    };
}

void SdkStandIn::Open(Screen screen) {
    Show(screen == Screen::Privacy ? "asks for consent to the privacy terms"
         : screen == Screen::Login ? "asks who is playing"
                                   : "asks for the payment");
    if (player_ != nullptr) player_(*this, screen);
}

void SdkStandIn::AcceptPrivacy() {
    if (!std::exchange(isPrivacyAccepted_, true)) Send(kPrivacyApply);
}

void SdkStandIn::LogIn(std::string userId) {
    userId_ = std::move(userId);
    Send(kLoginSuccess, UserData(userId_));
}

void SdkStandIn::LogOut() {
    if (!std::exchange(userId_, "").empty()) Send(kLogout);
}

void SdkStandIn::Pay() {
    const std::string order = std::exchange(order_.Id, "");
    if (order.empty()) return;
    Send(kPayResult, {{"sdkOrderID", "paid-" + order}, {"cpOrderId", order}});
}

}  // namespace Publisher
