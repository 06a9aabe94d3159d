#include "app/core/ConsumeManager.h"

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

// Whose payment screen was opened last. The answer may come to somebody else, or after a new start.
constexpr std::string_view kPayer = "payer";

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
    preferences.SetText(kPayer, GameGlobal::CharacterModule()->GetRoleId().Str());
    // Behind the payment screen the phone may end the game without a word.
    preferences.Save();
    SimpleSDK::Instance().Pay(order, nullptr);
}

void ConsumeManager::OnPayResult(const Ref<SDKEventArgs>& args) {
    // Where there is no publisher, nobody pays.
    if (args == nullptr || args->Data->Get(SDKKey::SDKOrderID).empty()) return;
    SimpleSDK::Instance().SaveOrder(Engine::Application::Current().Preferences().GetText(kPayer),
                                    args->ToString());
    OnGameEnter();
}

void ConsumeManager::OnGameEnter() {
    static_cast<void>(ReportLater());
}

Task<> ConsumeManager::Report() {
    const Ref<GameGlobal::KavraClient> client = GameGlobal::Client();
    if (client == nullptr || client->CharacterModule->RoleInfo == nullptr) co_return;
    const Text player = client->CharacterModule->GetRoleId();
    for (const std::string& paid : SimpleSDK::Instance().GetOrderList(player)) {
        SDKEventData data(paid);
        const auto request = MakeRef<ClientPayResultRequest>();
        request->OrderID = data.Get(SDKKey::SDKOrderID);
        request->InnerOrderID = data.Get(SDKKey::PayOrderID);
        const auto answer = co_await client->GameSession().RequestAsync<ClientPayResultResponse>(request);
        if (answer->IsSuccess())
            SimpleSDK::Instance().RemoveOrder(player, paid);
        else
            Log().WarnFormat("The server refuses a payment: {0} {1}", answer->s2c_code, paid);
    }
}

}  // namespace Quen
