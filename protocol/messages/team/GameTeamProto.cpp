#include "protocol/messages/team/GameTeamProto.h"

#include <algorithm>
#include <array>
#include <utility>

#include "framework/core/util/Random.h"
#include "protocol/messages/role/Roles.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info::GameTeamProto {

namespace {

// Whether people would take one for the other.
bool IsAlike(const QuenRoleInfo& one, const QuenRoleInfo& other) {
    using Table::Data::AvatarPart;
    constexpr std::uint32_t plainBody = 100000;  // any other one is a costume, which hides all else
    if (one.name == other.name) return true;
    if (!one.Avatar || !one.Avatar->avatar || !other.Avatar || !other.Avatar->avatar) return false;
    const auto& worn = *one.Avatar->avatar;
    const auto isSame = [&](AvatarPart part) {
        const std::uint32_t* const own = worn.Find(part);
        const std::uint32_t* const its = other.Avatar->avatar->Find(part);
        return own && its && *own == *its;
    };
    if (!isSame(AvatarPart::Skeleton)) return false;
    return worn[AvatarPart::Skeleton] != plainBody || (isSame(AvatarPart::Hair) && isSame(AvatarPart::Head));
}

}  // namespace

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

Ref<GameMember> CreateGameMemberAI(const IMatchTables& tables, const Text& uuid,
                                   const std::vector<Ref<GameMember>>& others) {
    auto role = MakeRef<QuenRoleInfo>();
    role->uuid = uuid;
    role->digitID = uuid;
    role->Avatar = MakeRef<AvatarInfo>();
    constexpr int mostDraws = 100;
    for (int i = 0; i < mostDraws; ++i) {
        const std::int32_t sex = Random().Next(2);
        role->sex = static_cast<std::uint32_t>(sex);
        role->Avatar->avatar = tables.GetRandomAvatar();
        role->name = tables.ServerRandomNameBySex(sex);
        if (std::ranges::none_of(others, [&](const auto& other) { return IsAlike(*role, *other->Role); }))
            break;
    }

    auto member = MakeRef<GameMember>();
    member->Role = std::move(role);
    member->IsAI = true;
    member->RoleSegmentScore = 20;
    member->ELO = 100;
    return member;
}

std::vector<std::int32_t> SplitIntoSides(const std::vector<Ref<GameMember>>& members) {
    // Of equally large teams, the one that came last is the first to choose. Who came alone is a team, too.
    std::vector<std::pair<Text, std::vector<std::size_t>>> teams;
    std::vector<std::size_t> bots;
    for (std::size_t i = 0; i < members.size(); ++i) {
        const Text& id = members[i]->GameTeamId;
        const auto team = std::ranges::find_if(
            teams, [&](const auto& known) { return !id.IsNullOrEmpty() && known.first == id; });
        if (members[i]->IsAI)
            bots.push_back(i);
        else if (team != teams.end())
            team->second.push_back(i);
        else
            teams.insert(teams.begin(), {id, {i}});
    }
    std::ranges::stable_sort(teams, std::greater(), [](const auto& team) { return team.second.size(); });

    std::vector<std::int32_t> sides(members.size());
    std::array<std::size_t, 2> room = {members.size() / 2, members.size() - members.size() / 2};
    const auto place = [&](std::size_t member, std::size_t side) {
        if (room[side] == 0) side = 1 - side;
        --room[side];
        sides[member] = static_cast<std::int32_t>(side) + 1;
    };
    for (const auto& [id, team] : teams) {
        const std::size_t side = room[1] > room[0] ? 1 : 0;
        for (const std::size_t member : team) place(member, side);
    }
    for (const std::size_t bot : bots) place(bot, 0);
    return sides;
}

}  // namespace Kavra::Data::Info::GameTeamProto
