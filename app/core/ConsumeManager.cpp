#include "app/core/ConsumeManager.h"

#include <array>

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "client/modules/CharacterModule.h"
#include "framework/sdk/SDKKey.h"
#include "framework/sdk/SimpleSDK.h"
#include "protocol/messages/shop/Payments.schema.h"

namespace Quen {

using namespace Varnis;
using namespace Global::Common::SDK;
using Kavra::Data::Proto::ClientPayResultRequest;
using Kavra::Data::Proto::ClientPayResultResponse;

namespace {

// Stands for whoever has paid without this device knowing it, such as on a former phone.
constexpr const char* kSomebody = "";

// The preference that tells who pays for an order. The result may come while another player is logged in, or
// after a restart.
std::string PayerOf(SDKEventData& order) {
    return "payer/" + order.Get(SDKKey::PayOrderID);
}

Task<> ReportLater() {
    try {
        co_await ConsumeManager::Report();
    } catch (const std::exception& error) {
        Log().Warn(std::string("The server does not know yet what was paid: ") + error.what());
    }
}

}  // namespace

void ConsumeManager::Init() {
    SimpleSDK::Instance().Subscribe(SDKEventType::PayResult,
                                    EventCallback::Of<&ConsumeManager::OnPayResult>(this));
    client_.Register<&ConsumeManager::OnGameEnter>(
        [](GameGlobal::KavraClient & client) -> auto& { return client.CharacterModule->OnGameEnter; }, this);
}

void ConsumeManager::Pay(const Ref<SDKEventData::Map>& order) {
    Engine::Preferences& preferences = Engine::Application::Current().Preferences();
    SDKEventData data(order);
    preferences.SetText(PayerOf(data), GameGlobal::CharacterModule()->GetRoleId().Str());
    // While the payment screen is open, the phone may end the game without notice.
    preferences.Save();
    SimpleSDK::Instance().Pay(order, nullptr);
}

void ConsumeManager::OnPayResult(const Ref<SDKEventArgs>& args) {
    // Without a publisher there is no order, and nobody has paid.
    if (args == nullptr || args->Data->Get(SDKKey::SDKOrderID).empty()) return;
    Engine::Preferences& preferences = Engine::Application::Current().Preferences();
    const std::string key = PayerOf(*args->Data);
    SimpleSDK::Instance().SaveOrder(preferences.GetText(key, kSomebody), args->ToString());
    preferences.Remove(key);
    OnGameEnter();
}

void ConsumeManager::OnGameEnter() {
    static_cast<void>(ReportLater());
}

Task<> ConsumeManager::Report() {
    const Ref<GameGlobal::KavraClient> client = GameGlobal::Client();
    if (client == nullptr || client->CharacterModule->RoleInfo == nullptr) co_return;
    const std::array<std::string, 2> payers = {client->CharacterModule->GetRoleId().Str(), kSomebody};
    for (const std::string& payer : payers) {
        for (const std::string& paid : SimpleSDK::Instance().GetOrderList(payer)) {
            SDKEventData data(paid);
            const auto request = MakeRef<ClientPayResultRequest>();
            request->OrderID = data.Get(SDKKey::SDKOrderID);
            request->InnerOrderID = data.Get(SDKKey::PayOrderID);
            const auto answer = co_await client->GameSession().RequestAsync<ClientPayResultResponse>(request);
            const bool isRefused = answer->s2c_code == answer->CODE_PAYMENT_REFUSED && payer != kSomebody;
            if (isRefused)
                Log().Error("The server refuses a payment for good: " + paid);
            else if (!answer->IsSuccess())
                Log().WarnFormat("The server cannot take a payment yet: {0} {1}", answer->s2c_code, paid);
            if (isRefused || answer->IsSuccess()) SimpleSDK::Instance().RemoveOrder(payer, paid);
        }
    }
}

}  // namespace Quen
