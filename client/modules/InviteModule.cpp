#include "client/modules/InviteModule.h"

#include "client/modules/CharacterModule.h"
#include "client/modules/ClubModule.h"
#include "client/modules/FriendModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameTeamModule.h"
#include "client/modules/RaceModule.h"
#include "framework/core/collections/ArrayOf.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

InviteModule::InviteModule(KavraClient& client) : ServiceModule(client) {
    GameSession.Listen<CLInviteNty>([this](const Ref<CLInviteNty>& push) {
        InviteInfo = push;
        Client.Fire(EventConstants::OnInvite);
    });
}

void InviteModule::Refuse(const CLInviteNty& invitation, double now) {
    refused_[invitation.PlayerName] = now;
}

bool InviteModule::IsRefused(const CLInviteNty& invitation, double now) const {
    constexpr double kSeconds = 300;
    const auto refused = refused_.find(invitation.PlayerName);
    return refused != refused_.end() && now < refused->second + kSeconds;
}

Task<std::vector<InvitePlayer>> InviteModule::GetClubMembers() {
    const auto client = Client.shared_from_this();
    std::vector<InvitePlayer> found;
    if (const auto club = co_await Client.ClubModule->GetSelfClub()) {
        const auto members = co_await club->Members(*Client.CharacterModule);
        std::vector<Text> ids;
        for (const auto& [roleId, member] : *members) {
            if (roleId == Client.CharacterModule->GetRoleId()) continue;
            ids.push_back(roleId);
            found.push_back({.Name = member->name,
                             .RoleId = roleId,
                             .AccountId = member->account_uuid,
                             .Sex = member->gender});
        }
        const auto profiles = co_await Client.RaceModule->C2S_GetRaceInfoByUid(ArrayOf(ids));
        // The answer has one profile for each id, in the same order.
        for (std::size_t i = 0; i < found.size(); ++i) {
            const auto& profile = (*profiles)[static_cast<int>(i)];
            found[i].state = profile->state;
            found[i].SegmentScore = profile->segmentScore;
        }
    }
    co_return found;
}

static std::vector<InvitePlayer> Candidates(const Ref<FriendModule::FriendList>& players) {
    const auto sorted = FriendModule::GetSortedList(players);
    std::vector<InvitePlayer> found;
    for (const Ref<FriendInfo>& one : *sorted)
        found.push_back({.Name = one->RoleSnap->name,
                         .SegmentScore = one->SegmentScore,
                         .RoleId = one->RoleId,
                         .AccountId = one->AccountId,
                         .state = one->State,
                         .Sex = one->QuenRoleInfo->sex});
    return found;
}

Task<std::vector<InvitePlayer>> InviteModule::GetFriendPlayers() {
    const auto client = Client.shared_from_this();
    co_return Candidates(co_await Client.FriendModule->GetFriendList(true));
}

Task<std::vector<InvitePlayer>> InviteModule::GetLastMatchPlayer() {
    const auto client = Client.shared_from_this();
    co_return Candidates(co_await Client.FriendModule->GetLastMatchMembers());
}

Task<std::int32_t> InviteModule::InviteReq(Text roleId, Text accountId) {
    const Ref<GameTeamData> team = Client.GameTeamModule->GameTeam();
    if (team == nullptr) co_return CLInviteRsp::CODE_ERROR;
    last_CLInviteReq->RoleId = std::move(roleId);
    last_CLInviteReq->AccountId = std::move(accountId);
    last_CLInviteReq->TeamId = team->Teamid;
    last_CLInviteReq->GameMode = Client.GameDataModule->GameMode;
    last_CLInviteReq->GameTeamType = team->Type;
    last_CLInviteReq->GameTeamTemplateId = team->GameTeamTemplateId;
    co_return (co_await Ask<CLInviteRsp>(last_CLInviteReq)).Code();
}

}  // namespace Kavra::Client::Modules
