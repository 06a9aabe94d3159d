#include "app/battle/session/BattleRoom.h"

#include "app/battle/runtime/FightBase.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/Utilities.h"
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

// Seconds that the player has to connect again, and then for the course to load. If the game server is lost
// once more, that shows after eleven seconds, and the next login leads back.
constexpr float kTimeToReturn = 15;
constexpr float kTimeToLoad = 30;

std::string RoomId() {
    const auto& room = GameGlobal::GameDataModule()->GameMatchRoom;
    return room ? room->RoomId.Str() : std::string();
}

bool IsInGame() {
    return GameGlobal::Client() && !GameGlobal::Client()->IsGameDisconnected();
}

}  // namespace

ConnectSettings BattleRoom::CreatAppSettings(const std::string& appId) const {
    ConnectSettings settings = AppSettings;
    settings.ApplicationId = appId;
    // With its port, since an IPv6 address has colons of its own.
    if (settings.Server.empty()) settings.Server = GameGlobal::Client()->GameHost() + ":" + appId;
    settings.Token = GameGlobal::Client()->SessionToken().Str();
    settings.FixedRegion.clear();
    return settings;
}

void BattleRoom::OpConnect(std::function<void()> call, const std::string& appId) {
    Log().Info("AppId is: " + appId);
    if (appId.empty()) return Log().Info("Detsim AppId is null");
    // The game server repeats its call until it has heard that the player left this room.
    if (!left_.empty() && left_ == RoomId()) return;
    // Who has come back by himself is in this match already.
    if (way_.Phase() == BattlePhase::Returning && room_ == RoomId()) return;
    // A call to a match ends a game that the player plays alone, another match, and the search for a lost
    // one.
    if (way_.IsAlone() || IsReconnect() || IsForAnother()) OnEnd(BattleEnd::Called, nullptr);
    if (Client && Client->IsConnected()) {
        if (call) call();
        return;
    }
    if (way_.Phase() == BattlePhase::Home) way_.To(BattlePhase::Entering);
    const ConnectSettings settings = CreatAppSettings(appId);
    room_ = RoomId();
    left_.clear();
    hasSeenRace_ = false;
    Client = std::make_unique<RoomClient>(Network != nullptr ? *Network
                                                             : Varnis::Rooms::SocketNetwork::Instance());
    connection_.End();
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
    co_await connection_.Wait(Utilities::Delay(1));
    call();
}

void BattleRoom::OpCreateRoom() {
    Varnis::Rooms::RoomOptions options;
    options.Properties = {{"HIDE-ROOM", false}};
    options.ListedProperties = {"RoomId"};
    options.Plugins = {"DetsimPlugin"};
    if (!Client || !Client->CreateRoom(RoomId(), options)) return Log().Error("send create room req fail");
    Log().Info("send create room req success");
    static_cast<void>(GameGlobal::Client()->GameMatchModule->CreateDetsimRoomSuccess());
}

void BattleRoom::OpJoinRoom() {
    if (!Client || !Client->JoinRoom(RoomId())) return Log().Info("join detsim room fail");
    Log().Info("join detsim room success");
}

void BattleRoom::OnRequestFailed(Varnis::Rooms::RoomError error) {
    Log().Warn("the room cannot be entered: error " + std::to_string(static_cast<int>(error)));
    if (error == Varnis::Rooms::RoomError::OtherVersion)
        return OnEnd(BattleEnd::Refused, "match_other_program");
    // The creator of a room is told to join it as well.
    if (Client->CurrentRoom() != nullptr) return;
    if (error == Varnis::Rooms::RoomError::RoomExists) return OpJoinRoom();
    // The lobby may have noticed the cut while this client still believes to be in the game. The next login
    // leads back.
    if (error == Varnis::Rooms::RoomError::Refused && IsReconnect() && !isLoginNew_) return;
    // If nobody has created the room yet, the lobby soon asks for it again.
    if (error == Varnis::Rooms::RoomError::NoSuchRoom && IsReconnect() && !hasSeenRace_) return;
    EndMissed();
}

void BattleRoom::EndMissed() {
    OnEnd(BattleEnd::Missed, hasSeenRace_ ? "match_missed" : "加入房间失败");
}

void BattleRoom::OpLeaveRoom() {
    if (!Client) return;
    Log().Info("离开房间");
    DropClient();
    static_cast<void>(TellThatHeLeft());
}

Task<> BattleRoom::TellThatHeLeft() {
    const auto client = GameGlobal::Client();
    if (!client) co_return;
    try {
        co_await client->MatchModule->C2S_ClientLeaveRoomRequest();
    } catch (const std::exception& error) {
        Log().Warn(std::string("the game server may not know that the room was left: ") + error.what());
    }
}

void BattleRoom::OnRoomUpdate() {
    // Somebody of his team has left before the race began, and all of them with him.
    if (way_.Phase() == BattlePhase::Entering && RoomId().empty()) return OnEnd(BattleEnd::Called, nullptr);
    if (!left_.empty() && left_ == RoomId()) static_cast<void>(TellThatHeLeft());
}

void BattleRoom::DropClient() {
    LastFrame = {};
    connection_.End();
    return_.End();
    server_.Stop();
    if (!Client) return;
    left_ = room_;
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

Client_State BattleRoom::ClientState() const {
    const bool isInGame = !way_.IsAlone() && way_.Phase() > BattlePhase::CutOff;
    return isInGame ? Client_State::InGame : Client_State::None;
}

int BattleRoom::GetNotAICount() const {
    const auto& room = GameGlobal::GameDataModule()->GameMatchRoom;
    return room && room->GameMembers ? room->GameMembers->Count() - room->GetAICount() : 0;
}

bool BattleRoom::IsForAnother() const {
    return Client && room_ != RoomId();
}

// ---- When the connection is lost

bool BattleRoom::IsReconnect() const {
    return way_.Phase() == BattlePhase::CutOff ||
           (way_.Phase() == BattlePhase::Returning && Fight::FightBase::FightCtrl() == nullptr);
}

// Without the game server nobody knows who plays, so the connection to the room ends as well. The player has
// as much time as he needs for the login.
void BattleRoom::OnGameDisconnected() {
    isLoginNew_ = false;
    return_.End();
    if (Client && Client->IsConnected()) Client->Disconnect();
}

Task<> BattleRoom::OnDetsimConnectDisconnected() {
    Log().Warn("the connection to the room has ended");
    if (way_.Phase() == BattlePhase::CutOff) {
        // The attempt to return has failed. The next one follows in a second, until Return gives up.
        co_return static_cast<void>(CallLater([this] { Reconnect(); }));
    }
    return_.End();
    isLoginNew_ = false;
    hasSeenRace_ |= way_.Round() > 0 || way_.Phase() >= BattlePhase::Race;
    OnEnd(BattleEnd::CutOff, nullptr);
    co_await return_.Wait(Utilities::Delay(2));
    // If the game server was lost as well, the login leads back.
    if (IsInGame()) co_await Return();
}

void BattleRoom::OnReconnectSuccess() {
    isLoginNew_ = true;
    static_cast<void>(Return());
}

Task<> BattleRoom::Return() {
    if (way_.Phase() != BattlePhase::CutOff) co_return;
    return_.End();
    Client->OnConnected = [this] { static_cast<void>(CallLater([this] { Client->JoinRoom(RoomId()); })); };
    // An attempt from before the login ends, and the next one follows by itself.
    if (Client->IsConnected())
        Client->Disconnect();
    else
        Reconnect();
    co_await return_.Wait(Utilities::Delay(kTimeToReturn));
    if (way_.Phase() == BattlePhase::Returning) co_await return_.Wait(Utilities::Delay(kTimeToLoad));
    if (way_.IsIn({BattlePhase::CutOff, BattlePhase::Returning})) EndMissed();
}

// Each login makes a new token.
void BattleRoom::Reconnect() {
    if (IsInGame()) Client->Reconnect(GameGlobal::Client()->SessionToken().Str());
}

}  // namespace Quen
