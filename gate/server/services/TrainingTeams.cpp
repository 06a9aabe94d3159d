#include <algorithm>
#include <map>

#include "gate/server/MatchRooms.h"
#include "gate/server/Matches.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "protocol/messages/team/Teams.schema.h"
#include "tables/sheets/KnownNumbers.h"
#include "tables/sheets/RaceRows.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server {

namespace {

constexpr std::int32_t ERROR = Varnis::Protocol::Response::CODE_ERROR;

struct TrainingTeams {
    std::map<Text, Ref<Team>> ById;
    std::map<Text, Ref<Team>> ByRole;
    std::int32_t Last = 0;
};

TrainingTeams& TeamsOf(const Player& player) {
    return player.Lobby().Get<TrainingTeams>();
}

Ref<Team> Get(const std::map<Text, Ref<Team>>& teams, const Text& key) {
    const auto found = teams.find(key);
    return found == teams.end() ? nullptr : found->second;
}

void PushUpdate(const Lobby& lobby, const Ref<Team>& team, const Text& alsoTo = nullptr) {
    auto notify = MakeRef<LCTeamUpdate>();
    notify->team = team;
    notify->TeamType = team->TeamType;
    notify->TeamMaxCount = team->TeamMaxCount;
    const auto push = [&](const Text& id) {
        if (const Player* const player = lobby.Players.Find(id)) player->Push(notify);
    };
    for (const Text& id : team->Members->members->Keys()) push(id);
    if (!alsoTo.IsNull()) push(alsoTo);
}

void Seat(const Player& player, const Ref<Team>& team) {
    const QuenRoleInfo& role = *player.Role;
    const std::int32_t score = MatchRooms::MemberOf(player)->RoleSegmentScore;
    std::int32_t seat = 0;
    for (const Ref<Member>& member : team->Members->members->Values())
        seat = std::max(seat, member->index + 1);
    team->Members->AddMember(role.name, role.uuid, score, role.iconId, role.iconFrameId, seat, nullptr,
                             nullptr, role.digitID, score, role.Avatar->avatar);
    TeamsOf(player).ByRole[player.Id()] = team;
    PushUpdate(player.Lobby(), team);
}

void Refresh(Player& player, const ScoreChanged&) {
    const Ref<Team> team = Get(TeamsOf(player).ByRole, player.Id());
    if (team == nullptr) return;
    Member& member = *team->Members->members->Get(player.Id());
    member.RoleSegmentScore = member.ELO = MatchRooms::MemberOf(player)->RoleSegmentScore;
    PushUpdate(player.Lobby(), team);
}

Ref<Team> Open(const Player& player, TeamType type, std::int32_t places) {
    TrainingTeams& teams = TeamsOf(player);
    auto team = MakeRef<Team>();
    team->id = std::to_string(++teams.Last);
    team->LeaderRoleId = player.Id();
    team->Members = MakeRef<Members>();
    team->TeamType = type;
    team->TeamMaxCount = places;
    teams.ById[team->id] = team;
    Seat(player, team);
    return team;
}

// What keeps a player from joining; Join_Success when nothing does.
Team_Code Check(const Player& player, const Ref<Team>& team) {
    if (team == nullptr) return Team_Code::Not_Found;
    if (player.Lobby().Get<MatchRooms>().IsWaiting(team->LeaderRoleId)) return Team_Code::Not_Joinable;
    return team->Members->Length() < team->TeamMaxCount ? Team_Code::Join_Success : Team_Code::Max;
}

std::int32_t Create(Player& player, const ClientCreateTeamRequest& request,
                    ClientCreateTeamResponse& answer) {
    if (request.TeamMaxCount < Team::FEWEST_PLACES || request.TeamMaxCount > Team::MOST_PLACES) return ERROR;
    answer.team = Get(TeamsOf(player).ByRole, player.Id());
    answer.code = answer.team != nullptr ? Team_Code::In_Team : Team_Code::Join_Success;
    if (answer.team == nullptr) answer.team = Open(player, request.TeamType, request.TeamMaxCount);
    return OK;
}

// Without an id, the player gets into any team that has a place. If there is none, he opens a new one.
std::int32_t Join(Player& player, const ClientJoinTeamRequest& request, ClientJoinTeamResponse& answer) {
    if (request.TeamMaxCount < Team::FEWEST_PLACES || request.TeamMaxCount > Team::MOST_PLACES) return ERROR;
    const TrainingTeams& teams = TeamsOf(player);
    answer.team = Get(teams.ByRole, player.Id());
    if (answer.team != nullptr) {
        answer.code = Team_Code::In_Team;
        return OK;
    }
    Ref<Team> team = Get(teams.ById, request.teamId);
    if (request.teamId.IsNullOrEmpty()) {
        for (const auto& [id, other] : teams.ById)
            if (other->TeamType == request.TeamType && other->TeamMaxCount == request.TeamMaxCount &&
                Check(player, other) == Team_Code::Join_Success)
                team = other;
        if (team == nullptr) {
            answer.team = Open(player, request.TeamType, request.TeamMaxCount);
            answer.code = Team_Code::Join_Success;
            return OK;
        }
    }
    answer.code = Check(player, team);
    if (answer.code != Team_Code::Join_Success) return OK;
    Seat(player, team);
    answer.team = team;
    return OK;
}

std::int32_t Search(Player& player, const ClientGetTeamInfoRequest& request,
                    ClientGetTeamInfoResponse& answer) {
    answer.team = Get(TeamsOf(player).ById, request.TeamId);
    answer.code = answer.team != nullptr ? Team_Code::Found_Success : Team_Code::Not_Found;
    return OK;
}

// False for a role that is in no team. Also ends the team's wait for a match.
bool Remove(Lobby& lobby, const Text& roleId) {
    TrainingTeams& teams = lobby.Get<TrainingTeams>();
    const Ref<Team> team = Get(teams.ByRole, roleId);
    if (team == nullptr) return false;
    lobby.Get<MatchRooms>().LeaveQueue(roleId);
    teams.ByRole.erase(roleId);
    team->Members->DelMember(roleId);
    if (team->LeaderRoleId == roleId) team->LeaderRoleId = team->Members->GetFirstMemberRoleId();
    if (team->Members->Length() == 0) teams.ById.erase(team->id);
    PushUpdate(lobby, team, roleId);
    return true;
}

std::int32_t Leave(Player& player, const ClientLeaveTeamRequest&, ClientLeaveTeamResponse& answer) {
    const bool wasIn = Remove(player.Lobby(), player.Id());
    answer.code = wasIn ? Team_Code::Leave_Success : Team_Code::Not_Found;
    return wasIn ? OK : ERROR;
}

std::int32_t Kick(Player& player, const ClientKickRequest& request, ClientKickRespone&) {
    const TrainingTeams& teams = TeamsOf(player);
    const Ref<Team> team = Get(teams.ByRole, player.Id());
    if (team == nullptr || team->LeaderRoleId != player.Id() || request.RoleId == player.Id() ||
        Get(teams.ByRole, request.RoleId) != team)
        return ERROR;
    Remove(player.Lobby(), request.RoleId);
    return OK;
}

std::int32_t Prepare(Player& player, const ClientPrepareRequest& request, ClientPrepareRespone&) {
    const Ref<Team> team = Get(TeamsOf(player).ByRole, player.Id());
    if (team == nullptr) return ERROR;
    team->Members->members->Get(player.Id())->isPrepare = request.Prepare;
    if (request.Prepare) player.Lobby().Get<MatchRooms>().HasFinished(player.Id());
    PushUpdate(player.Lobby(), team);
    return OK;
}

// Any member may start, once all are ready.
std::int32_t EnterMatch(Player& player, const ClientEnterMatchRequest&, ClientEnterMatchRespone& answer) {
    Lobby& lobby = player.Lobby();
    const Ref<Team> team = Get(TeamsOf(player).ByRole, player.Id());
    if (team == nullptr || team->Members->Length() < Team::FEWEST_PLACES) return ERROR;
    const bool isCurling = team->TeamType == TeamType::Curling;
    MatchRooms::Party party{
        .Members = {},
        .Kind = lobby.Tables().GetGameTeamTemplate(isCurling ? Kavra::Data::Teams::kCurling
                                                             : Kavra::Data::Teams::kRace),
        .GameMode = isCurling ? GameMode::CURLING : GameMode::REST,
        .PlayerNumMode = PlayerNumMode::MULTIPLE,
        .OnOver = [] {},
    };
    auto notify = MakeRef<LCEnterMatch>();
    notify->team = answer.team = team;
    auto& rooms = lobby.Get<MatchRooms>();
    // A second request: the team waits already, and keeps its places.
    if (std::ranges::all_of(team->Members->members->Keys(),
                            [&](const Text& id) { return rooms.IsWaiting(id); }))
        return OK;
    std::vector<Player*> members;
    for (const auto& [id, member] : *team->Members->members) {
        Player* const other = lobby.Players.Find(id);
        if (other == nullptr || !member->isPrepare || (other != &player && rooms.IsRunning(id))) return ERROR;
        members.push_back(other);
        party.Members.push_back(MatchRooms::MemberOf(*other));
        party.Members.back()->GameTeamId = team->id;
    }
    const std::int32_t code = Matches::MayStart(player, members, party.GameMode, party.Kind->Id, answer);
    if (code != OK) return code;
    for (const Player* const member : members) member->Push(notify);
    rooms.Enter(std::move(party));
    return OK;
}

}  // namespace

void AddTrainingTeams(Services& services) {
    services.Handle(Create);
    services.Handle(Join);
    services.Handle(Search);
    services.Handle(Leave);
    services.Handle(Kick);
    services.Handle(Prepare);
    services.Handle(EnterMatch);
    services.Lobby.On<ScoreChanged>().Add(Refresh);
    services.Lobby.On<Gone>().Add([](Player& player, const Gone&) { Remove(player.Lobby(), player.Id()); });
}

}  // namespace Gate::Server
