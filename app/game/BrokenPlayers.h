#pragma once

#include "app/game/HomeServer.h"

namespace Quen {

// When the lobby could not read its players, this tells the player of this machine so at his login. He would
// wonder otherwise why he is asked who he will be. Call it once the client has started.
void TellOfBrokenPlayers(HomeServer& home);

}  // namespace Quen
