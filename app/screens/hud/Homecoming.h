#pragma once

#include "framework/core/threading/Task.h"

// What happens after a player has entered the game, apart from the hub itself.
namespace Quen::Homecoming {

// Ends the loading screen and its music.
void EndLoading();
// Starts the course for new players. The loading screen ends when the course is there.
void BeginFirstSteps();
// Opens the week's presents if there is one for today.
Varnis::Task<> ShowWeekSign();
// Reports the player and the level to the publisher.
void TellPublisher();

}  // namespace Quen::Homecoming
