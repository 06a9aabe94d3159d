#include "app/battle/session/BattleRoom.h"

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "client/modules/MatchModule.h"
#include "framework/rooms/sockets/SocketNetwork.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Varnis::Task;
using Varnis::Rooms::ConnectSettings;
using Varnis::Rooms::Property;
using Varnis::Rooms::RoomClient;

namespace {

// So long the player waits to come back.
constexpr float kTimeToReturn = 10;

std::string RoomId() {
    const auto& room = GameGlobal::GameDataModule()->GameMatchRoom;
    return room ? room->RoomId.Str() : std::string();
}

}  // namespace

ConnectSettings BattleRoom::CreatAppSettings(const std::string& appId) const {
    ConnectSettings settings = AppSettings;
    settings.ApplicationId = appId;
    if (settings.Server.empty()) settings.Server = GameGlobal::Client()->GameHost();
    settings.Token = GameGlobal::Client()->SessionToken().Str();
    settings.FixedRegion.clear();
    return settings;
}

void BattleRoom::OpConnect(std::function<void()> call, const std::string& appId) {
    Log().Info("AppId is: " + appId);
    if (appId.empty()) return Log().Info("Detsim AppId is null");
    // The game server calls until it has heard that he has gone.
    if (!left_.empty() && left_ == RoomId()) return;
    if (waitForRoom_) DropClient();
    isReconnect_ = false;
    if (Client && Client->IsConnected()) {
        if (call) call();
        return;
    }
    ClientState = Client_State::None;
    const ConnectSettings settings = CreatAppSettings(appId);
    Client = std::make_unique<RoomClient>(Network != nullptr ? *Network
                                                             : Varnis::Rooms::SocketNetwork::Instance());
    connection_ = std::make_shared<char>();
    server_.Stop();
    server_.Register<&BattleRoom::OnReconnectSuccess>(EventConstants::OnReconnectSuccess, this);
    server_.Register<&BattleRoom::OnGameDisconnected>(EventConstants::OnGameDisconnected, this);
    Client->OnDisconnected = [this](std::string_view) { static_cast<void>(OnDetsimConnectDisconnected()); };
    Client->OnRequestFailed = [this](Varnis::Rooms::RoomError error) { OnRequestFailed(error); };
    const auto& client = *GameGlobal::Client();
    const std::string name =
        client.CharacterModule->GetRoleId().Str() + client.GameDataModule->DetsimUUidRandom.Str();
    const bool hasBegun = Client->Connect(settings, name, [this, call = std::move(call)] {
        if (call) static_cast<void>(CallLater(call));
    });
    if (hasBegun)
        Log().Info("link user name '" + name + "'");
    else
        Log().Error("Failed to connect with app settings: '" + settings.ToString() + "'");
}

Task<> BattleRoom::CallLater(std::function<void()> call) {
    const Life connection = connection_;
    co_await Utilities::Delay(1);
    if (!connection.expired()) call();
}

void BattleRoom::OpCreateRoom() {
    Varnis::Rooms::RoomOptions options;
    options.Properties = {{"HIDE-ROOM", false}};
    options.ListedProperties = {"RoomId"};
    options.Plugins = {"DetsimPlugin"};
    if (!Client || !Client->CreateRoom(RoomId(), options)) return Log().Error("send create room req fail");
    Log().Info("send create room req success");
    static_cast<void>(GameGlobal::Client()->GameMatchModule->CreateDetsimRoomSuccess());
    ClientState = Client_State::None;
}

void BattleRoom::OpJoinRoom() {
    if (!Client || !Client->JoinRoom(RoomId())) return Log().Info("join detsim room fail");
    ClientState = Client_State::None;
    Log().Info("join detsim room success");
}

void BattleRoom::OnRequestFailed(Varnis::Rooms::RoomError error) {
    Log().Warn("the room cannot be entered: error " + std::to_string(static_cast<int>(error)));
    if (error == Varnis::Rooms::RoomError::OtherVersion) return OnTurnedAway("match_other_program");
    // Whoever comes back waits for his time to end, and the creator of a room is told to join it as well.
    if (isReconnect_ || Client->CurrentRoom() != nullptr) return;
    if (error == Varnis::Rooms::RoomError::RoomExists) return OpJoinRoom();
    OpLeaveRoom();
    UIManager::Instance().CloseIfOpen(UITag::Match);
    FloatingTipsManager::Instance().Fire("加入房间失败");
}

void BattleRoom::OpLeaveRoom() {
    if (!Client) return;
    const auto& client = GameGlobal::Client();
    if (client) left_ = RoomId();
    DropClient();
    if (client) static_cast<void>(client->MatchModule->C2S_ClientLeaveRoomRequest());
}

void BattleRoom::DropClient() {
    EndReconnect();
    LastFrame = {};
    ClientState = Client_State::None;
    connection_ = nullptr;
    server_.Stop();
    if (!Client) return;
    Client->LeaveRoom();
    Client->Disconnect();
    Client = nullptr;
}

void BattleRoom::SetCustomProperties(const std::string& key, const Property& value) {
    if (Client) Client->SetProperty(key, value);
}

const Property* BattleRoom::GetCustonProperties(const std::string& key) const {
    if (!Client || Client->CurrentRoom() == nullptr) return nullptr;
    const auto& properties = Client->CurrentRoom()->Properties;
    const auto found = properties.find(key);
    return found != properties.end() ? &found->second : nullptr;
}

int BattleRoom::GetNotAICount() const {
    const auto& room = GameGlobal::GameDataModule()->GameMatchRoom;
    return room && room->GameMembers ? room->GameMembers->Count() - room->GetAICount() : 0;
}

// ---- When the connection is lost

// Without the game server nobody knows who plays, so the room goes, too.
void BattleRoom::OnGameDisconnected() {
    if (Client && Client->IsConnected()) Client->Disconnect();
}

Task<> BattleRoom::OnDetsimConnectDisconnected() {
    Log().Warn("the connection to the room has ended");
    if (isReconnect_ && ClientState != Client_State::InGame) {
        // Not back yet, so the next attempt follows, as long as the player waits.
        co_return static_cast<void>(CallLater([this] { Client->Reconnect(); }));
    }
    // The event OnReconnectSuccess leads back, when the game server was lost, too.
    OnLost();
    const Life connection = connection_;
    co_await Utilities::Delay(2);
    const auto& client = GameGlobal::Client();
    if (!connection.expired() && client && !client->IsGameDisconnected()) co_await OnReconnectSuccess();
}

Task<> BattleRoom::OnReconnectSuccess() {
    if (!Client || Client->IsConnected()) co_return;
    FloatingTipsManager::Instance().ShowGlobalMask();
    FloatingTipsManager::Instance().ShowSmallLoading();
    waitForRoom_ = std::make_shared<char>();
    const Life wait = waitForRoom_;
    ClientState = Client_State::None;
    isReconnect_ = true;
    Client->OnConnected = [this] { static_cast<void>(CallLater([this] { Client->JoinRoom(RoomId()); })); };
    Client->Reconnect(GameGlobal::Client()->SessionToken().Str());
    co_await Utilities::Delay(kTimeToReturn);
    if (wait.expired()) co_return;
    EndWaitForRoom();
    // In the room, only the course is missing.
    if (ClientState == Client_State::InGame) co_return;
    OpLeaveRoom();
    UIManager::Instance().CloseIfOpen(UITag::Match);
}

bool BattleRoom::EndReconnect() {
    if (!std::exchange(isReconnect_, false)) return false;
    EndWaitForRoom();
    return true;
}

void BattleRoom::EndWaitForRoom() {
    if (!std::exchange(waitForRoom_, nullptr)) return;
    FloatingTipsManager::Instance().HideSmallLoading();
    FloatingTipsManager::Instance().HideGlobalMask();
}

}  // namespace Quen
