#pragma once

#include <cstdint>

#include "app/core/IArgs.h"
#include "app/core/UITag.h"
#include "framework/core/base/Ref.h"
#include "protocol/data/GameEnums.schema.h"
#include "tools/pictures/ClientScreen.h"

// What has happened in the client when certain windows come.
namespace Pictures {

// The last round of a match has ended, with the player as the first of many.
void PlayMatch(Kavra::Data::Info::GameMode mode);
// He has so many points for his rank now, and had another rank before.
void SetScore(std::int32_t score, std::int32_t formerSegment);
// He has run a course alone: his own record with 0, the best of all with 1.
void Run(std::int32_t title);

// The one at which the game opens this window, and what it tells it then. Null for all that need neither.
Varnis::Ref<Quen::IArgs> BringAbout(ClientScreen& client, Quen::UITag tag);

}  // namespace Pictures
