#pragma once

#include "framework/core/threading/Task.h"

namespace Quen {

// From the match room into the battle, when the server calls: one of its people creates the battle
// (OnGameMatchRoomCreateDetsimRoom), and all of them join it (OnGameMatchRoomStartGame).
Varnis::Task<> CreateBattle();
Varnis::Task<> JoinBattle();

}  // namespace Quen
