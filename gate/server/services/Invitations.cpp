#include "gate/server/GameTeams.h"
#include "gate/server/Matches.h"
#include "gate/server/Services.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/race/Seasons.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server {

namespace {

// True when the client's list of candidates would show this player now.
bool IsWanted(const Player& other, GameTeam& team) {
    const auto& tables = other.Lobby().Tables();
    const auto leader = team.GetLeader();
    if (Matches::StateOf(other) != PlayerState::Empty) return false;
    if (team.IsClubMode() && other.Role->club_uuid != leader->Role->club_uuid) return false;
    const auto [lowest, highest] = tables.GetInvitableSegments(leader->RoleSegmentScore);
    const std::int32_t level =
        tables.GetSegment(other.Look<Kavra::Data::Proto::QuenRaceInfo>().segmentScore)->Lv;
    return lowest->Lv <= level && level <= highest->Lv;
}

// Invites somebody to the team that the player is in, whatever the request says of it.
std::int32_t Invite(Player& player, const CLInviteReq& request, CLInviteRsp& answer) {
    auto& teams = player.Lobby().Get<GameTeams>();
    const Ref<GameTeam> team = teams.Of(player.Id());
    const Player* const other = player.Lobby().Players.Find(request.RoleId);
    if (team == nullptr || !teams.IsOpen(team) || other == nullptr || !IsWanted(*other, *team))
        return answer.CODE_ERROR;
    if (!teams.MayInvite(player, *other)) return answer.CODE_JUST_INVITED;
    // Whom he has sent away before may come again.
    if (team->GetLeader()->Role->uuid == player.Id()) team->SentAway.erase(other->Id());
    auto notify = MakeRef<CLInviteNty>();
    notify->TeamId = team->Teamid;
    notify->PlayerName = player.Role->name;
    notify->GameMode = team->GameMode;
    notify->GameTeamTemplateId = team->GameTeamTemplateId;
    notify->GameTeamType = team->Type;
    other->Push(notify);
    return OK;
}

}  // namespace

void AddInvitations(Services& services) {
    services.Handle(Invite);
}

}  // namespace Gate::Server
