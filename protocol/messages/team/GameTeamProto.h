#pragma once

#include <vector>

#include "protocol/data/IMatchTables.h"
#include "protocol/messages/team/GameTeams.schema.h"

// Makes the members of game teams and match rooms.
namespace Kavra::Data::Info::GameTeamProto {

// A human who is not ready, leads nobody and belongs to no team yet.
Varnis::Ref<GameMember> CreateGameMember(Varnis::Ref<QuenRoleInfo> role, Varnis::Text roleLogicService,
                                         Varnis::Text roleSessionService, std::int32_t roleSegmentScore,
                                         std::int32_t elo);

// An AI member for a free place, with a random name and outfit from the tables. None of `others` has that
// name or looks like that, as long as the tables have enough to choose from.
Varnis::Ref<GameMember> CreateGameMemberAI(const IMatchTables& tables, const Varnis::Text& uuid,
                                           const std::vector<Varnis::Ref<GameMember>>& others = {});

// The side of each member, 1 or 2, for a game of two sides with half of them on each. Teams stand on one side
// as far as it has room; AI members fill both.
std::vector<std::int32_t> SplitIntoSides(const std::vector<Varnis::Ref<GameMember>>& members);

}  // namespace Kavra::Data::Info::GameTeamProto
