#pragma once

#include <functional>

#include "framework/rooms/server/Host.h"
#include "gate/server/LobbyServer.h"

namespace Quen {

// Settings for LocalRooms, in which this process's player takes part, and one other may watch. The lobby's
// referees judge each match, as in its own rooms.
Varnis::Rooms::HostSettings JudgedRooms(std::function<Gate::Server::LobbyServer&()> lobby);

}  // namespace Quen
