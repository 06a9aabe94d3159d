#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "app/battle/session/BattleWay.h"
#include "app/core/ClientFollower.h"
#include "framework/core/threading/Stay.h"
#include "framework/rooms/client/RoomClient.h"

namespace Quen {

enum class Client_State { None = 0, InGame = 1 };

// Connects the player with the room in which the players of a match meet. After a lost connection it leads
// back by itself, or after the next login, as long as the match goes on.
//
//     BattleRoom& room = MatchManager::Instance().Room;
//     room.OpConnect([&] { room.OpJoinRoom(); }, appId);
//     room.SetCustomProperties("CurGroundCount", 1);    // everybody in the room can read it
class BattleRoom : public Varnis::ListenerOwner {
public:
    // ---- In and out

    // `call` runs once the client is connected to the server that has the rooms.
    void OpConnect(std::function<void()> call, const std::string& appId);
    void OpCreateRoom();
    void OpJoinRoom();
    // Leaves the room and tells the game server. DropClient leaves it without telling.
    void OpLeaveRoom();
    void DropClient();
    // Call it when the game server names the match room of the player. If that is the room that the player
    // left last, the server did not hear of it, and is told again.
    void OnRoomUpdate();

    // Null outside of matches.
    std::unique_ptr<Varnis::Rooms::RoomClient> Client;
    // Settings for each connection. An empty Server stands for the host of the game server.
    Varnis::Rooms::ConnectSettings AppSettings;
    // Null for real sockets. A network that is set here has to outlive all battles.
    Varnis::Rooms::Network* Network = nullptr;

    // ---- Inside

    // InGame in a match with others, from the moment at which its first course loads.
    Client_State ClientState() const;
    void SetCustomProperties(const std::string& key, const Varnis::Rooms::Property& value);
    // Null when the room has no such property.
    const Varnis::Rooms::Property* GetCustonProperties(const std::string& key) const;
    // How many people, without bots, are in the match room.
    int GetNotAICount() const;
    // Whether the player has begun to look for another match since this room was entered.
    bool IsForAnother() const;

    // ---- When the connection is lost

    // True from the loss of the connection until the course is loaded again.
    bool IsReconnect() const;
    // The last frame before the connection was lost: its number and snapshot. The match goes on from it.
    struct {
        int Number = 0;
        std::vector<std::uint8_t> Bytes;
    } LastFrame;

    // ---- For the battle that is played in it

    // Called when the battle is over for the player. `words` tell the player why; null when no message is
    // needed.
    std::function<void(BattleEnd why, const char* words)> OnEnd;

private:
    Varnis::Rooms::ConnectSettings CreatAppSettings(const std::string& appId) const;
    Varnis::Task<> CallLater(std::function<void()> call);
    Varnis::Task<> TellThatHeLeft();
    void OnRequestFailed(Varnis::Rooms::RoomError error);
    void EndMissed();
    void OnGameDisconnected();
    Varnis::Task<> OnDetsimConnectDisconnected();
    void OnReconnectSuccess();
    Varnis::Task<> Return();
    void Reconnect();

    BattleWay& way_ = BattleWay::Instance();
    std::string room_;  // the match room to which the Client belongs
    std::string left_;  // the last match room that the player has left
    // The connection with the server of the rooms, and the present attempt to return there.
    Varnis::Stay connection_, return_;
    // The player has logged in since the connection was lost. Only then a refusal of the room is final.
    bool isLoginNew_ = false;
    // Otherwise the others may not have begun either, when this client does not find them again.
    bool hasSeenRace_ = false;
    ClientFollower server_;  // events of the game's connection, while there is a Client
};

}  // namespace Quen
