#pragma once

#include <functional>

#include "app/game/HomeServer.h"

namespace Quen {

// How many players are in the game on that server, without the one of this process.
int CountGuests(HomeServer& home);

// From now on, a player who closes the game is asked first while guests are in his lobby, since it closes
// with the game. If he closes it again during the question, it closes. Call it once the client has started.
void AskBeforeClosing(std::function<int()> countGuests);

}  // namespace Quen
