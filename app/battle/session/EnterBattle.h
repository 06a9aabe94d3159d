#pragma once

#include "framework/core/threading/Task.h"

namespace Quen {

// Lead from the match room into the battle. The server asks one player to create the room of the battle
// (OnGameMatchRoomCreateDetsimRoom), and then all players to join it (OnGameMatchRoomStartGame).
Varnis::Task<> CreateBattle();
Varnis::Task<> JoinBattle();

}  // namespace Quen
