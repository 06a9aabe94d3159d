#include "gate/server/Clubs.h"

#include <algorithm>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/Guid.h"
#include "gate/server/Flags.h"
#include "gate/server/Lobby.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server::Clubs {

namespace {

void TellOfMember(const Lobby& lobby, const KeptClub& club, const Text& roleId, bool hasJoined) {
    auto notify = MakeRef<L2C_ClubMemberChangedNotify>();
    notify->uuids = ArrayOf<Text>({roleId});
    notify->operation = hasJoined;
    Tell(lobby, club, notify);
}

void SetClub(Player& player, const Text& uuid, std::uint32_t stars) {
    player.Role->club_uuid = uuid;
    player.PushRole({RoleChangeField::Club});
    Flags::Set(player, "wCount_clubStars", static_cast<std::int32_t>(stars));
    // Makes the client look at the tasks again: only members can take the rewards of a club's tasks.
    Flags::Set(player, "redTask", 1);
}

}  // namespace

std::vector<Ref<KeptClub>> All(const Lobby& lobby) {
    const auto clubs = lobby.Players.Clubs.Values();
    return {clubs.begin(), clubs.end()};
}

Ref<KeptClub> Find(const Lobby& lobby, const Text& uuid) {
    const Ref<KeptClub> club = uuid.IsNullOrEmpty() ? nullptr : lobby.Players.Clubs.Get(uuid);
    if (club != nullptr) Touch(lobby, *club);
    return club;
}

Ref<KeptClub> Of(const Player& player) {
    return Find(player.Lobby(), player.Role->club_uuid);
}

Ref<ClubMemberData> MemberOf(const KeptClub& club, const Text& roleId) {
    return roleId.IsNull() ? nullptr : club.Data->MemberData->Get(roleId);
}

void Touch(const Lobby& lobby, const KeptClub& club) {
    lobby.Players.TouchClub(club.Data->uuid);
}

// ---- As clients get them

Ref<ClubData> Show(const Lobby& lobby, const KeptClub& club) {
    auto shown = MakeRef<ClubData>(*club.Data);
    shown->CurrMemberCount = static_cast<std::uint32_t>(shown->Member->Count());
    shown->MemberData = MakeRef<HashMap<Text, Ref<ClubMemberData>>>();
    for (const auto& [roleId, member] : *club.Data->MemberData)
        shown->MemberData->Add(roleId, Show(lobby, *member));
    return shown;
}

Ref<ClubMemberData> Show(const Lobby& lobby, const ClubMemberData& member) {
    auto shown = MakeRef<ClubMemberData>(member);
    shown->RoleSnap = lobby.Players.Find(member.uuid)->Snap();
    return shown;
}

Ref<ClubSnap> SumUp(const Lobby& lobby, const KeptClub& club) {
    auto snap = club.Data->ToSnap();
    snap->Captain = lobby.Players.Find(club.Data->CaptainID)->Snap();
    return snap;
}

// ---- Changes

void Found(Player& player, const Ref<ClubData>& data) {
    const Lobby& lobby = player.Lobby();
    data->uuid = CUtils::NewGuid();
    data->DigitID = ++lobby.Players.Get<ClubBook>().LastDigitID;
    data->CaptainID = player.Id();
    data->ServerID = player.Role->server_id;
    data->Level = 1;
    data->CreateTime = lobby.Clock.Now();
    data->Member = MakeRef<ArrayList<Text>>();
    data->MemberData = MakeRef<HashMap<Text, Ref<ClubMemberData>>>();
    auto club = MakeRef<KeptClub>();
    club->Data = data;
    lobby.Players.Clubs.Add(data->uuid, club);
    Join(player, *club);
}

void ForgetApplications(const Player& player) {
    for (const auto& club : All(player.Lobby()))
        if (club->Applicants->Remove(player.Id())) Touch(player.Lobby(), *club);
}

void Join(Player& player, KeptClub& club) {
    const Lobby& lobby = player.Lobby();
    ClubData& data = *club.Data;
    ForgetApplications(player);
    Touch(lobby, club);
    auto member = MakeRef<ClubMemberData>();
    member->uuid = player.Id();
    member->Power = data.CaptainID == player.Id() ? ClubPositions::Leader : ClubPositions::Member;
    // The others get the new member's record together with the points. If they got the whole club, their log
    // of it would begin anew.
    TellPoints(lobby, club, *member);
    data.Member->Add(player.Id());
    data.MemberData->Add(player.Id(), member);
    SetClub(player, data.uuid, data.WeekScore);
    Push(player);
    TellOfMember(lobby, club, player.Id(), true);
    Flags::Add(player, "fCount_clubsJoined", 1);
}

void Leave(Player& player) {
    const Lobby& lobby = player.Lobby();
    const Ref<KeptClub> club = Of(player);
    if (club == nullptr) return;
    player.Lobby().On<Leaves>()(player, Leaves{});
    const bool hasLed = club->Data->CaptainID == player.Id();
    const bool goesOn = TakeOut(lobby, *club, player.Id());
    SetClub(player, nullptr, 0);
    Push(player);
    if (!goesOn) return;
    TellOfMember(lobby, *club, player.Id(), false);
    if (hasLed) TellAll(lobby, *club);
}

bool TakeOut(const Lobby& lobby, const KeptClub& club, const Text& roleId) {
    ClubData& data = *club.Data;
    Touch(lobby, club);
    data.Member->Remove(roleId);
    data.MemberData->Remove(roleId);
    if (data.Member->Count() == 0) {
        lobby.Players.Clubs.Remove(data.uuid);
        return false;
    }
    if (data.CaptainID == roleId) ChooseLeader(data);
    return true;
}

void ChooseLeader(ClubData& data) {
    const auto members = data.MemberData->Values();
    const auto next = std::max_element(members.begin(), members.end(),
                                       [](const auto& a, const auto& b) { return a->Power < b->Power; });
    (*next)->Power = ClubPositions::Leader;
    data.CaptainID = (*next)->uuid;
}

void Push(const Player& player) {
    if (!player.IsInGame()) return;
    auto notify = MakeRef<L2C_ClubChangeNotify>();
    if (const auto club = Of(player)) notify->s2c_data = Show(player.Lobby(), *club);
    player.Push(notify);
}

void Tell(const Lobby& lobby, const KeptClub& club, const Ref<Object>& notify) {
    for (const Text& roleId : *club.Data->Member) lobby.Players.Find(roleId)->Push(notify);
}

void TellAll(const Lobby& lobby, const KeptClub& club) {
    auto notify = MakeRef<L2C_ClubChangeNotify>();
    notify->s2c_data = Show(lobby, club);
    Tell(lobby, club, notify);
}

void TellPoints(const Lobby& lobby, const KeptClub& club, const ClubMemberData& member) {
    const ClubData& data = *club.Data;
    auto notify = MakeRef<ServerClubScoreNotify>();
    notify->WeekClubScore = data.WeekScore;
    notify->TotalClubScore = data.TotalScore;
    notify->WeekClubGamePoint = data.WeekGamePoints;
    notify->TotalClubGamePoint = data.TotalGamePoints;
    notify->clubMemberData = Show(lobby, member);
    notify->Clublevel = data.Level;
    Tell(lobby, club, notify);
}

}  // namespace Gate::Server::Clubs
