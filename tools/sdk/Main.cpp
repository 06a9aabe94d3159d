#include <iostream>
#include <memory>
#include <string>
#include <string_view>

#include "framework/core/util/Help.h"
#include "framework/sdk/SDKKey.h"
#include "framework/sdk/SimpleSDK.h"
#include "platform/engine/Application.h"
#include "platform/publisher/SdkStandIn.h"

// Makes the calls of the game in their usual order, each after the event that it waits for.

namespace {

using namespace Global::Common::SDK;
using Publisher::SdkStandIn;

// Reads the player's answer from the terminal.
void Ask(SdkStandIn& sdk, SdkStandIn::Screen screen) {
    std::cout << (screen == SdkStandIn::Screen::Login ? "Your name" : "Enter agrees")
              << ", \"no\" leaves: " << std::flush;
    std::string answer;
    if (!std::getline(std::cin, answer) || answer == "no") {
        Engine::Application::Current().Quit();
    } else if (screen == SdkStandIn::Screen::Login && !answer.empty()) {
        sdk.LogIn(answer);
    } else {
        SdkStandIn::AgreeToAll(sdk, screen);
    }
}

void BuyHat(SimpleSDK& sdk) {
    const auto item = Varnis::MakeRef<SDKEventData::Map>();
    item->Put(SDKKey::PayOrderID, "order-1");
    item->Put(SDKKey::PayProductName, "a hat");
    item->Put(SDKKey::PayProductDesc, "a hat");
    item->Put(SDKKey::PayAmount, 6);
    sdk.SaveOrder("player", "order-1");
    sdk.Pay(item, nullptr);
}

}  // namespace

constexpr std::string_view Usage =
    R"(sdk          goes through consent, login and payment with the publisher's SDK; you are the player
sdk agree    agrees to everything for you
)";

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    const bool agrees = count > 1 && std::string_view(arguments[1]) == "agree";
    Engine::Application application(
        {.java = std::make_shared<SdkStandIn>(agrees ? SdkStandIn::AgreeToAll : Ask)});
    SimpleSDK& sdk = SimpleSDK::Instance();
    bool isPaid = false;
    sdk.Subscribe(SDKEventType::PrivacyApply, [&](const auto&) { sdk.InitSDK(); });
    sdk.Subscribe(SDKEventType::InitComplete, [&](const auto&) { sdk.Login(true); });
    sdk.Subscribe(SDKEventType::LoginSuccess, [&](const auto&) { BuyHat(sdk); });
    sdk.Subscribe(SDKEventType::PayResult, [&](const Varnis::Ref<SDKEventArgs>& event) {
        sdk.RemoveOrder("player", event->Data->Get(SDKKey::PayOrderID));
        isPaid = sdk.GetOrderList("player").empty();
        sdk.ExitGame();
    });
    sdk.PrivacyApplied();
    application.Loop().Run();
    std::cout << (isPaid ? "The hat is paid.\n" : "The player has left.\n");
    return isPaid || !agrees ? 0 : 1;
}
