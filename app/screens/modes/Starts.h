#pragma once

#include "framework/core/threading/Task.h"
#include "protocol/messages/match/MatchRooms.schema.h"

// How windows that offer a mode begin it. What was chosen stands in the GameDataModule, where the windows
// that follow read it, and the way back.
namespace Quen {

// Alone. True when the server looks for others; then comes UITag::Match.
Varnis::Task<bool> LookForMatch(Kavra::Data::Info::GameMode mode);
// The same in a cup that has been paid for.
Varnis::Task<bool> LookForCupMatch(std::int32_t teamTemplate);
// With friends, who meet in a room of one's own.
void OpenRoomFor(Kavra::Data::Info::GameMode mode);
// With others, in their room, from wherever the player is. When he may not have rooms yet, he hears so and
// stays.
void EnterRoom(const Varnis::Text& teamId, Kavra::Data::Info::GameMode mode, std::int32_t teamTemplate);

}  // namespace Quen
