#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "app/core/ClientFollower.h"
#include "client/modules/KavraClientManager.h"
#include "client/modules/LocalDataModule.h"
#include "framework/core/threading/Stay.h"
#include "framework/sdk/SDKEventData.h"
#include "platform/engine/scene/SceneSingleton.h"

namespace Quen {

// Starts the client, updates it once a frame, and reconnects the player when the connection is lost. This
// component comes with the game's first scene, and stays in later ones:
//
//     scenes.Create("GameGlobal")->AddComponent<GameGlobal>();
//
// Windows find the client here. To listen to it, they have a ClientFollower.
//
//     GameGlobal::Fire(EventConstants::OnShopSuccess);
//     co_await GameGlobal::BagModule()->C2S_GetBagInfo();
class GameGlobal final : public Global::Common::SceneSingleton<GameGlobal>, public Varnis::ListenerOwner {
public:
    static constexpr std::string_view kFullTypeName = "Quen.Common.GameGlobal";
    using SceneSingleton::SceneSingleton;

    using KavraClient = Kavra::Client::KavraClient;
    using EventArgs = Kavra::Client::Modules::EventArgs;

    // ---- The client. Null before the start, and between a log-out and the next one.

    static const Varnis::Ref<KavraClient>& Client() { return CurrentClient::Instance().Get(); }

    // Without a client, these raise NullReferenceException.
    static const auto& ActivityModule() { return Client()->ActivityModule; }
    static const auto& BagModule() { return Client()->BagModule; }
    static const auto& CharacterModule() { return Client()->CharacterModule; }
    static const auto& GameDataModule() { return Client()->GameDataModule; }
    static const auto& RaceModule() { return Client()->RaceModule; }
    static const auto& StoreModule() { return Client()->StoreModule; }
    static const auto& TaskModule() { return Client()->TaskModule; }

    // Both raise an event of the client. Without a client, they do nothing.
    static void Fire(std::int32_t eventID);
    static void Fire(std::int32_t eventID, Varnis::Ref<EventArgs> args);

    // ---- What belongs to this device

    // Without a client, this is the default value.
    static float SettingOf(Kavra::Data::SettingTypeEnum type);
    // Null without a client.
    static Varnis::Ref<Kavra::Client::Engine::LocalDataModule> LocalDataModule();
    // The key of the player's language, such as "zh_cn".
    static std::string ClientLanguageKey();

    // 60 frames a second for values above 0, 30 for 0, and what the player has set for values below 0. Until
    // he has, these are 60 on a machine with a graphics card.
    void SetGameFrame(float value);
    bool ShowFps() const noexcept { return showFps_; }
    void SetShowFps(bool show);

    // ---- Connection

    // True from a lost connection until the player is back.
    bool IsCutOff() const noexcept { return line_ != Line::Good; }
    void Disconnect();
    // Ends the session, and returns to the login with a new client.
    void LogOut();
    // Makes one attempt to reconnect. It ends with the event OnReconnectSuccess, or with a question to the
    // player.
    Varnis::Task<> OnReConnectClick();
    void OnReturnLoginWnd();

private:
    using CloseReason = Varnis::WireClient::CloseReason;
    using WireClient = Varnis::WireClient::WireClient;

    void OnCreated() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    void RunClient();
    void InitSdk();
    void OnSdkReady(const Varnis::Ref<Global::Common::SDK::SDKEventArgs>&);
    void HearTaskFailures();
    // Takes the client away. EndDroppedClient ends it in the next frame, since it may be in the middle of its
    // update.
    void DropClient();
    void EndDroppedClient();
    Engine::StepRoutine BeginAnew();

    void Client_OnGameDisconnected(WireClient&, CloseReason reason);
    void Client_OnError(const std::exception_ptr&) { OnFailure(); }
    void OnSessionEnd(CloseReason reason, const Varnis::Text&);
    void OnFailure();
    void EndAttempt(bool isBack);
    void Ask(const std::string& text, std::function<void(GameGlobal&)> answer);
    void AskToReconnect();

    // What the player knows of the connection.
    enum class Line { Good, Lost, Returning };

    std::unique_ptr<Kavra::Client::KavraClientManager> manager_;
    Varnis::Ref<KavraClient> dropped_;
    bool showFps_ = false;
    bool isConnected_ = false;  // the game server has accepted the connection
    bool isLogout_ = false;
    Line line_ = Line::Good;
    int reConnectCount_ = 0;
    double lostAt_ = 0;  // when the connection was lost, in real seconds
    Varnis::Stay attempt_;
};

}  // namespace Quen
