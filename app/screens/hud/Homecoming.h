#pragma once

#include "framework/core/threading/Task.h"

// What happens once a player is let in, beside what he sees of it.
namespace Quen::Homecoming {

// The picture that moves while something loads.
void EndLoading();
// The first race, which teaches him to run. It begins behind the loading window.
Varnis::Task<> BeginTutorialRace();
// The week's presents, when there is one for today.
Varnis::Task<> ShowWeekSign();
// Who plays, and how far he is.
void TellPublisher();

}  // namespace Quen::Homecoming
