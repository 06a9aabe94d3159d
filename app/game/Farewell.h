#pragma once

#include <functional>

#include "app/game/HomeServer.h"

namespace Quen {

// Who is in the game there, besides the one who plays in this process.
int CountGuests(HomeServer& home);

// From now on, whoever plays here and wants to leave is asked first while guests are in his lobby, since it
// closes with his game. Who insists meanwhile leaves all the same. The client has to be there.
void AskBeforeClosing(std::function<int()> countGuests);

}  // namespace Quen
