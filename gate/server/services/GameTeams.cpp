#include "gate/server/GameTeams.h"

#include <algorithm>

#include "gate/server/Clubs.h"
#include "gate/server/MatchRooms.h"
#include "gate/server/Matches.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "tables/sheets/RaceRows.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::Table::Data::T_Team;

namespace Gate::Server {

namespace {

constexpr std::int32_t ERROR = Varnis::Protocol::Response::CODE_ERROR;

// ---- Teams

// For the two requests that open a team.
template <class REQ, class RSP>
std::int32_t Open(Player& player, const REQ& request, RSP& answer, PlayerNumMode numbers) {
    const Lobby& lobby = player.Lobby();
    const Ref<T_Team> kind = lobby.Tables().GetGameTeamTemplate(request.GameTeamTeamplateId);
    if (!lobby.Tables().CanTeamPlay(request.GameTeamTeamplateId, request.GameMode)) return ERROR;
    auto team = MakeRef<GameTeam>();
    team->Type = kind->Type;
    team->GameTeamTemplateId = kind->Id;
    team->MinCount = kind->MinCount;
    team->MaxCount = numbers == PlayerNumMode::SINGLE ? 1 : kind->MaxCount;
    team->FixedMap = kind->FixedMap;
    team->GameMode = request.GameMode;
    team->PlayerNumMode = numbers;
    if (team->IsClubMode() && player.Role->club_uuid.IsNullOrEmpty()) return ERROR;
    player.Lobby().Get<GameTeams>().Open(team, player);
    answer.GameTeamData = GameTeams::ForClients(*team);
    return OK;
}

std::int32_t OpenTeam(Player& player, const CLCreateGameTeamReq& request, CLCreateGameTeamRsp& answer) {
    return Open(player, request, answer, PlayerNumMode::MULTIPLE);
}

std::int32_t OpenSingleTeam(Player& player, const CLCreateSingleGameTeamReq& request,
                            CLCreateSingleGameTeamRsp& answer) {
    return Open(player, request, answer, PlayerNumMode::SINGLE);
}

// Null for an unknown team. Teams for a single player are unknown to others.
Ref<GameTeam> FindTeam(const Player& player, const Text& id) {
    const Ref<GameTeam> team = player.Lobby().Get<GameTeams>().Find(id);
    if (team != nullptr && team->PlayerNumMode == PlayerNumMode::MULTIPLE) return team;
    // Otherwise a few accounts would soon have tried all numbers.
    if (PlayerSession* const asking = player.Lobby().Players.Asking) asking->CountAsHeard();
    return nullptr;
}

std::int32_t SearchTeam(Player& player, const CLExistGameTeameReq& request, CLExistGameTeameRsp& answer) {
    const Ref<GameTeam> team = FindTeam(player, request.GameTeamId);
    if (team == nullptr) return ERROR;
    answer.GameTeamData = GameTeams::ForClients(*team);
    // The window for numbers then says that he has to wait. In the room, he would be turned away.
    const auto& teams = player.Lobby().Get<GameTeams>();
    if (team != teams.Of(player.Id()) && !teams.IsOpen(team))
        answer.GameTeamData->GameTeamState = GameTeamState::MATCH;
    return OK;
}

// Who was sent away so often stays out, until the leader himself invites him.
constexpr std::size_t kSentAwayForGood = 2;

std::int32_t JoinTeam(Player& player, const CLJoinGameTeamReq& request, CLJoinGameTeamRsp& answer) {
    auto& teams = player.Lobby().Get<GameTeams>();
    const Ref<GameTeam> team = FindTeam(player, request.GameTeamId);
    if (team == nullptr) return ERROR;
    if (team != teams.Of(player.Id())) {
        if (team->SentAway.count(player.Id()) >= kSentAwayForGood) return answer.CODE_SENT_AWAY;
        const Text& club = team->GetLeader()->Role->club_uuid;
        if (!teams.IsOpen(team) || (team->IsClubMode() && player.Role->club_uuid != club) ||
            !teams.Join(team, player))
            return ERROR;
    }
    answer.GameTeamData = GameTeams::ForClients(*team);
    return OK;
}

bool Leads(const Player& player, GameTeam& team) {
    return team.GetLeader()->Role->uuid == player.Id();
}

// A member can leave, and the leader can send others away.
std::int32_t LeaveTeam(Player& player, const CLLeaveGameTeamReq& request, CLLeaveGameTeamRsp&) {
    auto& teams = player.Lobby().Get<GameTeams>();
    const Ref<GameTeam> team = teams.Of(player.Id());
    if (team == nullptr || team != teams.Of(request.UUid)) return ERROR;
    if (request.UUid != player.Id()) {
        if (!Leads(player, *team)) return ERROR;
        team->SentAway.insert(request.UUid);
    }
    teams.Leave(request.UUid);
    return OK;
}

// A leader is always ready.
std::int32_t Prepare(Player& player, const CLGameTeamPrepareReq& request, CLGameTeamPrepareRsp&) {
    const auto& teams = player.Lobby().Get<GameTeams>();
    const Ref<GameTeam> team = teams.Of(player.Id());
    if (team == nullptr || Leads(player, *team)) return ERROR;
    team->SetPrepare(player.Id(), !request.IsCancel);
    if (!request.IsCancel) player.Lobby().Get<MatchRooms>().HasFinished(player.Id());
    teams.Push(team);
    return OK;
}

// ---- Matches

void SetState(const GameTeams& teams, const Ref<GameTeam>& team, GameTeamState state) {
    team->GameTeamState = state;
    teams.Push(team);
}

// The client of a leader sends both requests that start a match. The second one changes nothing.
std::int32_t StartMatch(Player& player, Varnis::Protocol::Response& answer) {
    Lobby& lobby = player.Lobby();
    const auto& teams = lobby.Get<GameTeams>();
    const Ref<GameTeam> team = teams.Of(player.Id());
    if (team == nullptr || !Leads(player, *team)) return ERROR;
    if (!team->IsFree()) return OK;
    const std::vector<Player*> members = teams.MembersOf(team);
    const auto& rooms = lobby.Get<MatchRooms>();
    if (std::ranges::any_of(members, [&](const Player* member) {
            return member != &player && rooms.IsRunning(member->Id());
        }))
        return ERROR;
    if (static_cast<std::int32_t>(members.size()) < team->MinCount || !team->IsAllReady()) return ERROR;
    const std::int32_t code =
        Matches::MayStart(player, members, team->GameMode, team->GameTeamTemplateId, answer);
    if (code != OK) return code;

    SetState(teams, team, GameTeamState::MATCH);
    if (team->PlayerNumMode == PlayerNumMode::MULTIPLE)
        for (const Player* const member : members) member->Push(MakeRef<LCGameTeamMatchUpdate>());
    MatchRooms::Party party{
        .Members = {},
        .Kind = lobby.Tables().GetGameTeamTemplate(team->GameTeamTemplateId),
        .GameMode = team->GameMode,
        .PlayerNumMode = team->PlayerNumMode,
        .OnOver = [&teams, team] { SetState(teams, team, GameTeamState::FREE); },
    };
    // The party gets copies: the team goes on to change its own members, and a race keeps its sides.
    for (const Ref<GameMember>& member : team->CopyAsData()->GameTeamMembers->Values())
        party.Members.push_back(MakeRef<GameMember>(*member));
    lobby.Get<MatchRooms>().Enter(std::move(party));
    return OK;
}

std::int32_t StartTeamMatch(Player& player, const CLGameTeamStartMatchReq&, CLGameTeamStartMatchRsp& answer) {
    return StartMatch(player, answer);
}

std::int32_t StartAnyMatch(Player& player, const CLStartMultipleMatchReq&, CLStartMultipleMatchRsp& answer) {
    return StartMatch(player, answer);
}

}  // namespace

void AddGameTeams(Services& services) {
    services.Handle(OpenTeam);
    services.Handle(OpenSingleTeam);
    services.Handle(SearchTeam);
    services.Handle(JoinTeam);
    services.Handle(LeaveTeam);
    services.Handle(Prepare);
    services.Handle(StartTeamMatch);
    services.Handle(StartAnyMatch);

    Lobby& lobby = services.Lobby;
    lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) {
        const auto& teams = player.Lobby().Get<GameTeams>();
        // The player may have lost his place while he was away.
        if (const Ref<GameTeam> team = teams.Of(player.Id()))
            teams.Push(team);
        else
            player.Push(MakeRef<LCGameTeamUpdate>());
        // Sent after the team: when a match is off, the client returns to the room of the team that it knows.
        player.Lobby().Get<MatchRooms>().ComeBack(player);
    });
    lobby.On<ScoreChanged>().Add(
        [](Player& player, const ScoreChanged&) { player.Lobby().Get<GameTeams>().Refresh(player); });
    // All members of a club's team are of one club.
    lobby.On<Clubs::Leaves>().Add([](Player& player, const Clubs::Leaves&) {
        auto& teams = player.Lobby().Get<GameTeams>();
        const Ref<GameTeam> team = teams.Of(player.Id());
        if (team != nullptr && team->IsClubMode()) teams.Leave(player.Id());
    });
    lobby.On<Gone>().Add(
        [](Player& player, const Gone&) { player.Lobby().Get<GameTeams>().Leave(player.Id()); });
}

}  // namespace Gate::Server
