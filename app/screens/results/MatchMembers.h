#pragma once

#include <vector>

#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/team/GameTeams.schema.h"

// The members of a match, as the data of its room tell. These data come from the server and other players,
// and can be incomplete.
namespace Quen::MatchMembers {

using Member = Varnis::Ref<Kavra::Data::Info::GameMember>;

// No match has more members.
constexpr std::size_t Most = 32;

// The first members, each once. Empty without a room.
std::vector<Member> In(const Varnis::Ref<Kavra::Data::Info::GameMatchRoomData>& room);

}  // namespace Quen::MatchMembers
