#pragma once

#include <vector>

#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/team/GameTeams.schema.h"

// Who takes part in a match, as its room tells. All of that comes from others, and can be broken.
namespace Quen::MatchMembers {

using Member = Varnis::Ref<Kavra::Data::Info::GameMember>;

// More than this never run.
constexpr std::size_t Most = 32;

// The first ones, each once. Nobody without a room.
std::vector<Member> In(const Varnis::Ref<Kavra::Data::Info::GameMatchRoomData>& room);

}  // namespace Quen::MatchMembers
