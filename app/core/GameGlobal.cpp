#include "app/core/GameGlobal.h"

#include <utility>

#include "app/core/ConsumeManager.h"
#include "app/core/Log.h"
#include "app/core/QualityManager.h"
#include "app/core/TrafficLog.h"
#include "app/core/UITag.h"
#include "app/core/Upstairs.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "app/startup/GlobalInit.h"
#include "client/modules/ActivityModule.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameTeamModule.h"
#include "client/modules/LoginModule.h"
#include "framework/engine/PathIndexer.h"
#include "framework/sdk/SimpleSDK.h"
#include "protocol/messages/gate/GateMessages.schema.h"

namespace Quen {

using namespace Varnis;
using Engine::Application;
using Gate::Data::Protocol::ClientEnterGameResponse;
using Kavra::Client::EventConstants;
using Kavra::Client::KavraClientManager;
using Settings = Kavra::Client::Engine::LocalDataModule;

namespace {

// Attempts to reconnect before the player has to log in again, which ends all that went on.
constexpr int kAttempts = 2;
// How long his place in a match or a room is kept, in seconds. So long he can try as often as he likes.
constexpr double kPlaceKept = 60;

double Now() {
    return Engine::Application::Current().Loop().RealSeconds();
}
// Also after a race, so that a short break takes nobody away from its results.
bool HasPlace(const Kavra::Client::KavraClient& client) {
    return client.GameDataModule->GameMatchRoom || client.GameTeamModule->GameTeam();
}

IWindows& Windows() {
    return Upstairs::Instance().Windows();
}

// The server has said no, with this reason for the player. Another attempt would change nothing.
class Refusal : public Exception {
    using Exception::Exception;
};

// Connects and enters the game with the first role, as at the login, unless the attempt ends before.
Task<bool> Return(Ref<GameGlobal::KavraClient> client, Stay& attempt) {
    if (!co_await attempt.Wait(client->LoginModule->Connect())) co_return false;
    const auto character = client->CharacterModule;
    // The roles are not known yet if the connection was lost during the login.
    if (character->CharacterList->Count() == 0 &&
        !co_await attempt.Wait(character->C2S_GetCharacterRequest()))
        co_return false;
    // Without a role he is at the login, which goes on by itself, or makes one already.
    if (character->CharacterList->Count() > 0) {
        co_await attempt.Wait(
            character->C2S_CharacterEnterGameRequest(*character->CharacterList->Keys().begin(), ""));
        // By now another lobby may be at this address, which does not know the role.
        const auto answer = client->GameSession().GetLastResponse<ClientEnterGameResponse>();
        if (!answer->IsSuccess()) throw Refusal(answer->s2c_msg.Str());
        // Loads what was bought, used up or claimed meanwhile. The player taps again only when he sees that.
        co_await attempt.Wait(client->BagModule->C2S_GetBagInfo());
        co_await attempt.Wait(client->ActivityModule->C2S_GetActivityInfo());
    }
    client->LoginModule->IsLogind = true;
    co_return client->GameSession().IsConnected();
}

}  // namespace

// ---- The start

void GameGlobal::OnCreated() {
    Object().KeepAcrossScenes();
}

void GameGlobal::OnStart() {
    HearTaskFailures();
    GlobalInit::Init();
    Kavra::Client::Engine::PathIndexer::Init(false);
    RunClient();
    SetGameFrame(-1);
    InitSdk();
}

void GameGlobal::RunClient() {
    Kavra::Client::ConfigureGateClient();
    // The former manager is destroyed once the new one is complete.
    manager_ = std::make_unique<KavraClientManager>(ClientLanguageKey());
    try {
        const Ref<KavraClient> client = manager_->CreateClient();
        client->OnGameDisconnected.Add<&GameGlobal::Client_OnGameDisconnected>(this);
        client->OnGameConnected.Add([this](auto&&...) { isConnected_ = true; });
        client->OnError.Add<&GameGlobal::Client_OnError>(this);
        for (WireClient* const session : {&client->GateSession(), &client->GameSession()}) {
            LogTraffic(*session);
            session->OnDisconnected.Add<&GameGlobal::OnSessionEnd>(this);
        }
        client->AddModule(MakeRef<Settings>(*client));
        CurrentClient::Instance().Set(client);
        QualityManager::Instance();
    } catch (...) {
        Log().Error(std::current_exception());
    }
}

void GameGlobal::InitSdk() {
    using namespace Global::Common::SDK;
    Log().Info("------------ Init SDK ------------");
    SimpleSDK& sdk = SimpleSDK::Instance();
    // Without a publisher, this event comes at once.
    sdk.Subscribe(SDKEventType::InitComplete, EventCallback::Of<&GameGlobal::OnSdkReady>(this));
    ConsumeManager::Instance();
    sdk.InitSDK();
    Upstairs::Instance().Messages().InitSdk();
}

void GameGlobal::OnSdkReady(const Ref<Global::Common::SDK::SDKEventArgs>&) {
    Log().Info("------------ Init SDK Complete------------");
    Windows().OpenUI(UITag::ServerList);
}

// Failures of tasks come on any thread.
void GameGlobal::HearTaskFailures() {
    const auto mainThread = Application::Current().Loop().MainThread();
    SetTaskFailureHandler([mainThread, self = Engine::Handle<GameGlobal>(*this)](std::exception_ptr failure) {
        Log().Error(failure);
        mainThread->Post([self] {
            if (self) self->OnFailure();
        });
    });
}

// ---- Frames

void GameGlobal::OnUpdate() {
    const Ref<KavraClient> client = Client();
    if (client == nullptr) return;
    client->Update(static_cast<std::int32_t>(Application::Current().Loop().FrameSeconds() * 1000));
}

void GameGlobal::OnDestroyed() {
    SetTaskFailureHandler(nullptr);
    DropClient();
    EndDroppedClient();
}

void GameGlobal::SetGameFrame(float value) {
    using enum Kavra::Data::SettingTypeEnum;
    if (value < 0)
        value = Settings::HasChosen(GameFrameRate)            ? SettingOf(GameFrameRate)
                : Engine::Machine::Describe().DrawsInSoftware ? 0
                                                              : 1;
    Application::Current().Loop().SetFrameRate(value > 0 ? 60 : 30);
}

void GameGlobal::SetShowFps(bool show) {
    if (std::exchange(showFps_, show) != show) Fire(EventConstants::FpsStatusChange);
}

// ---- For screens

void GameGlobal::Fire(std::int32_t eventID) {
    if (const Ref<KavraClient> client = Client()) client->Fire(eventID);
}

void GameGlobal::Fire(std::int32_t eventID, Ref<EventArgs> args) {
    if (const Ref<KavraClient> client = Client()) client->Fire(eventID, std::move(args));
}

Ref<Settings> GameGlobal::LocalDataModule() {
    const Ref<KavraClient>& client = Client();
    return client == nullptr ? nullptr : client->GetModel<Settings>();
}

float GameGlobal::SettingOf(Kavra::Data::SettingTypeEnum type) {
    const Ref<Settings> settings = LocalDataModule();
    return settings == nullptr ? static_cast<float>(Settings::GetDefalutSet(type))
                               : settings->GetSettingValue(type);
}

std::string GameGlobal::ClientLanguageKey() {
    return Application::Current().Preferences().GetText("lang", "zh_cn");
}

// ---- Lost connections

void GameGlobal::Disconnect() {
    if (Client() != nullptr) Client()->Disconnect();
}

void GameGlobal::LogOut() {
    if (Client() == nullptr) return;
    // Without a connection, no event would follow that leads back to the login.
    if (!Client()->GameSession().IsConnected()) return OnReturnLoginWnd();
    isLogout_ = true;
    // Leaves the battle first, so that the server hears of it.
    Fire(EventConstants::OnPlayerActiveExit);
    Disconnect();
}

void GameGlobal::Client_OnGameDisconnected(WireClient&, CloseReason reason) {
    Log().InfoFormat("Client_OnGameDisconnected : {0}", reason);
    const bool wasConnected = std::exchange(isConnected_, false);
    if (std::exchange(isLogout_, false)) return OnReturnLoginWnd();
    // Nothing to ask if the client was not connected, if the player is asked already, or if this side has
    // closed the connection.
    if (!wasConnected || line_ == Line::Lost || reason == CloseReason::ClientClose) return;
    if (line_ == Line::Good) {
        lostAt_ = Now();
        Fire(EventConstants::OnGameDisconnected);
        AskToReconnect();
    } else {
        // The connection was lost again during an attempt. It ends now, since waiting for its answers would
        // take long.
        EndAttempt(false);
    }
}

void GameGlobal::OnSessionEnd(CloseReason reason, const Text&) {
    if (reason == CloseReason::KickByServer) Fire(EventConstants::Event_ErrorMessage);
}

void GameGlobal::OnFailure() {
    if (line_ != Line::Returning) Windows().HideLoading();
}

Task<> GameGlobal::OnReConnectClick() {
    const Ref<KavraClient> client = Client();
    if (client == nullptr || line_ == Line::Returning) co_return;
    line_ = Line::Returning;
    Log().InfoFormat("Reconnect NO: {0}", ++reConnectCount_);
    static_cast<void>(Windows().ShowLoading());

    bool isBack = false;
    std::string refusal;
    try {
        isBack = co_await Return(client, attempt_);
    } catch (const Refusal& answer) {
        refusal = answer.Message();
    } catch (...) {
        Log().Error(std::current_exception());
    }
    if (refusal.empty()) co_return EndAttempt(isBack);
    Windows().HideLoading();
    Ask(refusal, [](GameGlobal& global) { global.OnReturnLoginWnd(); });
}

void GameGlobal::EndAttempt(bool isBack) {
    attempt_.End();
    Windows().HideLoading();
    line_ = Line::Good;
    if (isBack) {
        reConnectCount_ = 0;
        Fire(EventConstants::OnReconnectSuccess);
        Log().Info("Reconnect Success");
    } else if (reConnectCount_ < kAttempts || (HasPlace(*Client()) && Now() < lostAt_ + kPlaceKept)) {
        AskToReconnect();
    } else {
        reConnectCount_ = 0;
        Ask("网络异常，即将返回登录界面", [](GameGlobal& global) { global.OnReturnLoginWnd(); });
    }
}

void GameGlobal::AskToReconnect() {
    Ask("网络已断开，请重连", [](GameGlobal& global) { static_cast<void>(global.OnReConnectClick()); });
}

void GameGlobal::Ask(const std::string& text, std::function<void(GameGlobal&)> answer) {
    line_ = Line::Lost;
    Windows().ShowTipDialog("提示", text,
                            [self = Engine::Handle<GameGlobal>(*this), answer = std::move(answer)] {
                                if (self) answer(*self);
                            });
}

// ---- Back to the login

void GameGlobal::OnReturnLoginWnd() {
    if (Client() == nullptr) return;
    Client()->LoginModule->IsLogind = false;
    Windows().HideLoading();
    Windows().UnCacheAll();
    SceneManager::Instance().RemoveAllPlayer();
    SceneManager::Instance().Object().SetActive(true);
    DropClient();
    Upstairs::Instance().Messages().Disposed();
    Routines().Start(BeginAnew());
}

Engine::StepRoutine GameGlobal::BeginAnew() {
    Log().Info("Do until next frame");
    co_yield nullptr;
    EndDroppedClient();
    RunClient();
    co_yield nullptr;
    Windows().OpenUI(UITag::ServerList);
}

void GameGlobal::DropClient() {
    const Ref<KavraClient> client = Client();
    if (client == nullptr) return;
    client->OnGameDisconnected.Remove<&GameGlobal::Client_OnGameDisconnected>(this);
    client->OnError.Remove<&GameGlobal::Client_OnError>(this);
    dropped_ = client;
    CurrentClient::Instance().Set(nullptr);
    attempt_.End();
    line_ = Line::Good;
    isConnected_ = false;
    isLogout_ = false;
    reConnectCount_ = 0;
}

void GameGlobal::EndDroppedClient() {
    if (const Ref<KavraClient> client = std::exchange(dropped_, nullptr)) client->Dispose();
}

}  // namespace Quen
