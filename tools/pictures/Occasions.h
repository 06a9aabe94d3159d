#pragma once

#include <cstdint>

#include "app/core/IArgs.h"
#include "app/core/UIRows.h"
#include "framework/core/base/Ref.h"
#include "protocol/data/GameEnums.schema.h"
#include "tools/pictures/ClientScreen.h"

// Brings the client into situations in which certain windows open.
namespace Pictures {

// Sets the result of a match that has ended, with the player in the first place.
void PlayMatch(Kavra::Data::Info::GameMode mode);
// Sets the player's points for the rank, and the rank that he had before.
void SetScore(std::int32_t score, std::int32_t formerSegment);
// Sets the result of a run alone. The title 0 is the player's own record, 1 the best of all players.
void Run(std::int32_t title);

// Brings about the situation in which the game opens this window, and returns the arguments that it gives to
// the window. Null if there are none.
Varnis::Ref<Quen::IArgs> BringAbout(ClientScreen& client, Quen::UITag tag);

}  // namespace Pictures
