#pragma once

#include <cstdint>
#include <vector>

#include "app/core/figures/CommonRoleModel.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/team/GameTeams.schema.h"

// Who takes part in a match, as its room tells. All of that comes from others, and can be broken.
namespace Quen::MatchMembers {

using Member = Varnis::Ref<Kavra::Data::Info::GameMember>;

// More than this never run.
constexpr std::size_t Most = 32;

// The first ones, each once. Nobody without a room.
std::vector<Member> In(const Varnis::Ref<Kavra::Data::Info::GameMatchRoomData>& room);

// His figure, as one who has won. The graph has no size, and lies where his feet are. A member who wears
// nothing has none.
Varnis::Task<> ShowWinner(const Varnis::Ref<CommonRoleModel>& figure, Kui::Ref<Kui::Graph> graph,
                          Member member, int height);

}  // namespace Quen::MatchMembers
