#include "gate/server/GameTeams.h"
#include "gate/server/Services.h"
#include "protocol/messages/friend/Friends.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server {

namespace {

// Into the team that the player is in, whatever the request says of it.
std::int32_t Invite(Player& player, const CLInviteReq& request, CLInviteRsp& answer) {
    const Lobby& lobby = player.Lobby();
    const auto team = player.Lobby().Get<GameTeams>().Of(player.Id());
    const Player* const other = lobby.Players.Find(request.RoleId);
    if (team == nullptr || other == nullptr || other == &player || !other->IsInGame())
        return answer.CODE_ERROR;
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
