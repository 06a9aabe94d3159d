#include "protocol/messages/team/GameTeamProto.h"

#include <utility>

#include "framework/core/util/Random.h"
#include "protocol/messages/role/Roles.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info::GameTeamProto {

Ref<GameMember> CreateGameMember(Ref<QuenRoleInfo> role, Text roleLogicService, Text roleSessionService,
                                 std::int32_t roleSegmentScore, std::int32_t elo) {
    auto member = MakeRef<GameMember>();
    member->Role = std::move(role);
    member->RoleLogicService = std::move(roleLogicService);
    member->RoleSessionService = std::move(roleSessionService);
    member->RoleSegmentScore = roleSegmentScore;
    member->ELO = elo;
    return member;
}

Ref<GameMember> CreateGameMemberAI(const IMatchTables& tables, const Text& uuid) {
    const std::int32_t sex = Random().Next(2);
    auto role = MakeRef<QuenRoleInfo>();
    role->uuid = uuid;
    role->digitID = uuid;
    role->sex = static_cast<std::uint32_t>(sex);
    role->Avatar = MakeRef<AvatarInfo>();
    role->Avatar->avatar = tables.GetRandomAvatar();
    role->name = tables.ServerRandomNameBySex(sex);

    auto member = MakeRef<GameMember>();
    member->Role = std::move(role);
    member->IsAI = true;
    member->RoleSegmentScore = 20;
    member->ELO = 100;
    return member;
}

}  // namespace Kavra::Data::Info::GameTeamProto
