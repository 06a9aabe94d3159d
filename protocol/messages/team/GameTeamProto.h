#pragma once

#include "protocol/data/IMatchTables.h"
#include "protocol/messages/team/GameTeams.schema.h"

// Makes the members of game teams and match rooms.
namespace Kavra::Data::Info::GameTeamProto {

// A human who is not ready, leads nobody and belongs to no team yet.
Varnis::Ref<GameMember> CreateGameMember(Varnis::Ref<QuenRoleInfo> role, Varnis::Text roleLogicService,
                                         Varnis::Text roleSessionService, std::int32_t roleSegmentScore,
                                         std::int32_t elo);

// An AI member for a free place, with a random name and outfit from the tables.
Varnis::Ref<GameMember> CreateGameMemberAI(const IMatchTables& tables, const Varnis::Text& uuid);

}  // namespace Kavra::Data::Info::GameTeamProto
