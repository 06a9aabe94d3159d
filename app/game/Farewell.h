#pragma once

#include <functional>

#include "app/game/HomeServer.h"

namespace Quen {

// How many players are in the game on that server, without the one of this process.
int CountGuests(HomeServer& home);

// From now on, a player who closes the game leaves it by LeaveGame. While guests are in his lobby, he is
// asked first, since it closes with the game; if he closes it again during the question, it closes. Call it
// once the client has started:
//
//     AskBeforeClosing([&] { return CountGuests(home); });
//     AskBeforeClosing();                                    // in the lobby of somebody else
void AskBeforeClosing(std::function<int()> countGuests = [] { return 0; });

// Ends the application when the server has heard what the player wears and has won, and that he leaves his
// race and his room. That takes a second at most. The server has to run until the application has ended. It
// hears nothing of race and room if `isExcused`: the player's own lobby then ends with the game, and excuses
// all who race there.
void LeaveGame(bool isExcused = false);

}  // namespace Quen
