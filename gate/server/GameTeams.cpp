#include "gate/server/GameTeams.h"

#include "gate/server/MatchRooms.h"
#include "gate/server/Matches.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server {

namespace {

Ref<GameTeam> Get(const std::map<Text, Ref<GameTeam>>& teams, const Text& key) {
    const auto found = teams.find(key);
    return found == teams.end() ? nullptr : found->second;
}

}  // namespace

Ref<GameTeam> GameTeams::Of(const Text& roleId) const {
    return Get(byRole_, roleId);
}

Ref<GameTeam> GameTeams::Find(const Text& teamId) const {
    return Get(byId_, teamId);
}

void GameTeams::Open(const Ref<GameTeam>& team, const Player& leader) {
    do team->Teamid = std::to_string(lobby_.Random.Next(100'000, 1'000'000));
    while (byId_.contains(team->Teamid));
    byId_[team->Teamid] = team;
    Join(team, leader);
}

bool GameTeams::IsOpen(const Ref<GameTeam>& team) const {
    const auto& rooms = lobby_.Get<MatchRooms>();
    return team->IsFree() && !team->IsFull() &&
           std::ranges::none_of(MembersOf(team),
                                [&](const Player* member) { return rooms.IsRunning(member->Id()); });
}

bool GameTeams::Join(const Ref<GameTeam>& team, const Player& player) {
    if (team->IsFull()) return false;
    Remove(player.Id());
    team->AddGameTeamMember(MatchRooms::MemberOf(player));
    team->ReElectLeader();
    byRole_[player.Id()] = team;
    std::erase_if(invited_, [&](const auto& invitation) {
        const auto& [member, other] = invitation.first;
        return other == player.Id() && Of(member) == team;
    });
    Push(team);
    Matches::TellState(lobby_, player.Id());
    return true;
}

bool GameTeams::MayInvite(const Player& member, const Player& other) {
    const DateTime now = lobby_.Clock.Now();
    std::erase_if(invited_, [&](const auto& invitation) { return invitation.second <= now; });
    return invited_.try_emplace({member.Id(), other.Id()}, now + TimeSpan::FromSeconds(20)).second;
}

void GameTeams::Leave(const Text& roleId) {
    if (Of(roleId) == nullptr) return;
    Remove(roleId);
    if (const Player* const player = lobby_.Players.Find(roleId)) player->Push(MakeRef<LCGameTeamUpdate>());
    Matches::TellState(lobby_, roleId);
}

void GameTeams::Remove(const Text& roleId) {
    const Ref<GameTeam> team = Of(roleId);
    if (team == nullptr) return;
    lobby_.Get<MatchRooms>().LeaveQueue(roleId);
    team->DelGameTeamMember(roleId);
    byRole_.erase(roleId);
    if (team->IsEmpty()) {
        byId_.erase(team->Teamid);
        return;
    }
    team->ReElectLeader();
    Push(team);
}

void GameTeams::Refresh(const Player& player) {
    const Ref<GameTeam> team = Of(player.Id());
    if (team == nullptr) return;
    const Ref<GameMember> now = MatchRooms::MemberOf(player);
    for (const Ref<GameMember>& member : team->CopyAsData()->GameTeamMembers->Values()) {
        if (member->Role->uuid != player.Id()) continue;
        member->RoleSegmentScore = now->RoleSegmentScore;
        member->ELO = now->ELO;
    }
    Push(team);
}

std::vector<Player*> GameTeams::MembersOf(const Ref<GameTeam>& team) const {
    std::vector<Player*> members;
    for (const Ref<GameMember>& member : team->CopyAsData()->GameTeamMembers->Values())
        if (Player* const player = lobby_.Players.Find(member->Role->uuid)) members.push_back(player);
    return members;
}

Ref<GameTeamData> GameTeams::ForClients(GameTeam& team) {
    auto data = MakeRef<GameTeamData>(*team.CopyAsData());
    auto members = MakeRef<HashMap<std::int32_t, Ref<GameMember>>>();
    for (const auto& [number, member] : *data->GameTeamMembers)
        members->Add(number, MatchRooms::ForOthers(*member));
    data->GameTeamMembers = members;
    return data;
}

void GameTeams::Push(const Ref<GameTeam>& team) const {
    auto notify = MakeRef<LCGameTeamUpdate>();
    notify->gameTeam = ForClients(*team);
    for (const Player* const member : MembersOf(team)) member->Push(notify);
}

}  // namespace Gate::Server
