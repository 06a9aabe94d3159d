#pragma once

#include "framework/core/threading/Task.h"

// What happens once a player is let in, beside what he sees of it.
namespace Quen::Homecoming {

// The picture that moves while something loads.
void EndLoading();
// Where a new player learns to run. The picture goes when the course is there.
void BeginFirstSteps();
// The week's presents, when there is one for today.
Varnis::Task<> ShowWeekSign();
// Who plays, and how far he is.
void TellPublisher();

}  // namespace Quen::Homecoming
