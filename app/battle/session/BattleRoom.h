#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "app/battle/session/BattleWay.h"
#include "app/core/ClientFollower.h"
#include "framework/core/threading/Task.h"
#include "framework/rooms/client/RoomClient.h"

namespace Quen {

enum class Client_State { None = 0, InGame = 1 };

// The player's place in the room where the others of his match are. Whoever loses the connection has ten
// seconds to come back.
//
//     BattleRoom& room = MatchManager::Instance().Room;
//     room.OpConnect([&] { room.OpJoinRoom(); }, appId);
//     room.SetCustomProperties("CurGroundCount", 1);    // everybody in the room can read it
class BattleRoom : public Varnis::ListenerOwner {
public:
    // ---- In and out

    // `call` runs as soon as the player is at the server, in which rooms are.
    void OpConnect(std::function<void()> call, const std::string& appId);
    void OpCreateRoom();
    void OpJoinRoom();
    // Tells the game server, too.
    void OpLeaveRoom();
    void DropClient();
    // When the game server tells which room he is in. It has not heard that he has left this one if the
    // connection had ended before, or he logged in anew.
    void OnRoomUpdate();

    // Null outside of matches.
    std::unique_ptr<Varnis::Rooms::RoomClient> Client;
    // What each connection begins with. Without a server, the rooms are looked for on the machine of the game
    // server.
    Varnis::Rooms::ConnectSettings AppSettings;
    // Null for the real one. It has to outlive all battles.
    Varnis::Rooms::Network* Network = nullptr;

    // ---- Inside

    // InGame from the beginning of the first round that the player sees.
    Client_State ClientState() const;
    void SetCustomProperties(const std::string& key, const Varnis::Rooms::Property& value);
    // Null when nobody has written it.
    const Varnis::Rooms::Property* GetCustonProperties(const std::string& key) const;
    // People in the match room.
    int GetNotAICount() const;

    // ---- When the connection is lost

    // Until the course is there again.
    bool IsReconnect() const;
    // How the match stood when it was lost. He goes on from there.
    struct {
        int Number = 0;
        std::vector<std::uint8_t> Bytes;
    } LastFrame;

    // ---- For the battle that is played in it

    // The battle is over for the player; `words` tell him why, where he has to know.
    std::function<void(BattleEnd why, const char* words)> OnEnd;

private:
    using Life = std::weak_ptr<const void>;

    Varnis::Rooms::ConnectSettings CreatAppSettings(const std::string& appId) const;
    Varnis::Task<> CallLater(std::function<void()> call);
    Varnis::Task<> TellThatHeLeft();
    void OnRequestFailed(Varnis::Rooms::RoomError error);
    void OnGameDisconnected();
    Varnis::Task<> OnDetsimConnectDisconnected();
    Varnis::Task<> OnReconnectSuccess();

    BattleWay& way_ = BattleWay::Instance();
    std::string room_;  // the match room to which the Client belongs
    std::string left_;  // the last one that he has left
    // Whoever waits for something belongs to the connection or the return of then, and does nothing once that
    // has ended.
    std::shared_ptr<const void> connection_;
    std::shared_ptr<const void> return_;
    ClientFollower server_;  // its connection, as long as there is a Client
};

}  // namespace Quen
