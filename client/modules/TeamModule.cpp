#include "client/modules/TeamModule.h"

#include <utility>

#include "client/modules/EventConstants.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

TeamModule::TeamModule(KavraClient& client) : ServiceModule(client) {
    GameSession.Listen<LCTeamUpdate>(
        [this](const Ref<LCTeamUpdate>&) { Client.Fire(EventConstants::OnTeamUpdate); });
    GameSession.Listen<LCEnterMatch>(
        [this](const Ref<LCEnterMatch>&) { Client.Fire(EventConstants::OnEnterMatch); });
}

Task<Team_Code> TeamModule::C2S_CreateTeam(TeamType teamType, std::int32_t maxCount) {
    if (maxCount < Team::FEWEST_PLACES) co_return Team_Code::Fail;
    last_ClientCreateTeamRequest->TeamMaxCount = maxCount;
    last_ClientCreateTeamRequest->TeamType = teamType;
    const auto reply = co_await Ask(last_ClientCreateTeamRequest, last_ClientCreateTeamResponse);
    co_return reply.IsSuccess() ? reply->code : Team_Code::Fail;
}

Task<Reply<ClientJoinTeamResponse>> TeamModule::C2S_JoinTeam(Text teamId, TeamType teamType,
                                                             std::int32_t maxCount) {
    if (maxCount < Team::FEWEST_PLACES)
        co_return Reply<ClientJoinTeamResponse>(nullptr, Client.shared_from_this());
    last_ClientJoinTeamRequest->TeamMaxCount = maxCount;
    last_ClientJoinTeamRequest->teamId = std::move(teamId);
    last_ClientJoinTeamRequest->TeamType = teamType;
    co_return co_await Ask(last_ClientJoinTeamRequest, last_ClientJoinTeamResponse);
}

Task<bool> TeamModule::C2S_EnterMatch() {
    co_return (co_await Ask(last_ClientEnterMatchRequest, last_ClientEnterMatchRespone)).IsSuccess();
}

Task<std::int32_t> TeamModule::C2S_KickTeamMember(Text roleId) {
    last_ClientKickRequest->RoleId = std::move(roleId);
    co_return (co_await Ask(last_ClientKickRequest, last_ClientKickRespone)).FixedCode();
}

Task<std::int32_t> TeamModule::C2S_Prepare(bool prepare) {
    last_ClientPrepareRequest->Prepare = prepare;
    co_return (co_await Ask(last_ClientPrepareRequest, last_ClientPrepareRespone)).FixedCode();
}

Task<std::int32_t> TeamModule::C2S_LeaveRoom() {
    co_return (co_await Ask(last_ClientLeaveTeamRequest, last_ClientLeaveTeamResponse)).Code();
}

Task<Ref<ClientGetTeamInfoResponse>> TeamModule::C2S_SearchTeam(Text TeamId) {
    const auto request = MakeRef<ClientGetTeamInfoRequest>();
    request->TeamId = std::move(TeamId);
    co_return co_await Ask<ClientGetTeamInfoResponse>(request);
}

}  // namespace Kavra::Client::Modules
