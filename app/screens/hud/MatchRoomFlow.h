#pragma once

#include "app/core/ClientFollower.h"

namespace Quen {

// Reacts when the server starts a match for the player: opens and closes windows, and enters the battle.
class MatchRoomFlow : public Varnis::ListenerOwner {
public:
    void Register();
    void Stop() { client_.Stop(); }

private:
    void OnInvite();
    void OnGameTeamStartMatch();
    void OnGameMatchRoomUpdate();
    void OnGameMatchRoomStartGame();
    void OnGameMatchRoomCreateDetsimRoom();
    void OnGameMatchRoomTimeUpStopMatch();
    void OnGameDisconnected();
    void OnReconnectSuccess();

    ClientFollower client_;
    // The team with which the player waited when the connection was lost; empty when he did not wait.
    Varnis::Text waitedWith_;
};

}  // namespace Quen
