#pragma once

#include "app/core/ClientFollower.h"

namespace Quen {

// What the hub does when the server leads the player to a match: the windows that come and go, and the way
// into the battle.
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

    ClientFollower client_;
};

}  // namespace Quen
