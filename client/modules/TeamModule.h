#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/team/Teams.schema.h"

namespace Kavra::Client::Modules {

// The team of a training room. Its events tell that it has changed, and that it goes into a match.
class TeamModule : public ServiceModule {
public:
    using Text = Varnis::Text;
    using TeamType = Data::Info::TeamType;
    using Team_Code = Data::Info::Team_Code;
    template <class T>
    using Ref = Varnis::Ref<T>;
    template <class T>
    using Task = Varnis::Task<T>;

    explicit TeamModule(KavraClient& client);

    // Returns Team_Code::Fail when the server refuses, and for fewer than two places, which are not sent.
    Task<Team_Code> C2S_CreateTeam(TeamType teamType, std::int32_t maxCount);
    // The answer is missing for fewer than two places. Its `team` is the one in which the player is now, also
    // if he was in it before; null when he could not join.
    Task<Reply<Data::Info::ClientJoinTeamResponse>> C2S_JoinTeam(Text teamId, TeamType teamType,
                                                                 std::int32_t maxCount);
    Task<bool> C2S_EnterMatch();
    // Returns 200 for a success, otherwise 500.
    Task<std::int32_t> C2S_KickTeamMember(Text roleId);
    Task<std::int32_t> C2S_Prepare(bool prepare);
    // Returns the code of the answer.
    Task<std::int32_t> C2S_LeaveRoom();
    Task<Ref<Data::Info::ClientGetTeamInfoResponse>> C2S_SearchTeam(Text TeamId);

    // Requests, which are filled and sent anew each time, and the last answers.
    Ref<Data::Info::ClientCreateTeamRequest> last_ClientCreateTeamRequest =
        Varnis::MakeRef<Data::Info::ClientCreateTeamRequest>();
    Ref<Data::Info::ClientCreateTeamResponse> last_ClientCreateTeamResponse;
    Ref<Data::Info::ClientJoinTeamRequest> last_ClientJoinTeamRequest =
        Varnis::MakeRef<Data::Info::ClientJoinTeamRequest>();
    Ref<Data::Info::ClientJoinTeamResponse> last_ClientJoinTeamResponse;
    Ref<Data::Info::ClientEnterMatchRequest> last_ClientEnterMatchRequest =
        Varnis::MakeRef<Data::Info::ClientEnterMatchRequest>();
    Ref<Data::Info::ClientEnterMatchRespone> last_ClientEnterMatchRespone;
    Ref<Data::Info::ClientPrepareRequest> last_ClientPrepareRequest =
        Varnis::MakeRef<Data::Info::ClientPrepareRequest>();
    Ref<Data::Info::ClientPrepareRespone> last_ClientPrepareRespone;
    Ref<Data::Info::ClientKickRequest> last_ClientKickRequest =
        Varnis::MakeRef<Data::Info::ClientKickRequest>();
    Ref<Data::Info::ClientKickRespone> last_ClientKickRespone;
    Ref<Data::Info::ClientLeaveTeamRequest> last_ClientLeaveTeamRequest =
        Varnis::MakeRef<Data::Info::ClientLeaveTeamRequest>();
    Ref<Data::Info::ClientLeaveTeamResponse> last_ClientLeaveTeamResponse;

protected:
    void Disposing() override {
        Drop(last_ClientCreateTeamRequest, last_ClientCreateTeamResponse, last_ClientJoinTeamRequest,
             last_ClientJoinTeamResponse, last_ClientEnterMatchRequest, last_ClientEnterMatchRespone,
             last_ClientPrepareRequest, last_ClientPrepareRespone, last_ClientKickRequest,
             last_ClientKickRespone, last_ClientLeaveTeamRequest, last_ClientLeaveTeamResponse);
    }
};

}  // namespace Kavra::Client::Modules
