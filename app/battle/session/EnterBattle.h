#pragma once

#include "framework/core/threading/Task.h"

namespace Quen {

// Lead from the match room into the battle. The server asks all players to create the room of the battle
// (OnGameMatchRoomCreateDetsimRoom). Once the first has done so, it tells all to join it
// (OnGameMatchRoomStartGame).
Varnis::Task<> CreateBattle();
Varnis::Task<> JoinBattle();

}  // namespace Quen
