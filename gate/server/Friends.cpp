#include "gate/server/Friends.h"

#include <utility>

#include "gate/server/Flags.h"
#include "gate/server/Lobby.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/Mails.h"
#include "gate/server/News.h"
#include "gate/server/Updates.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Gate::Data::MailData;
using Kavra::Data::Proto::QuenRaceInfo;

namespace Gate::Server::Friends {

namespace {

// A friend as records keep him: only his id.
Ref<FriendInfo> Mention(const Player& player) {
    auto info = MakeRef<FriendInfo>();
    info->RoleId = player.Id();
    return info;
}

// What a friend's card shows.
Ref<Gate::Data::RoleSnap> Snap(const QuenRoleInfo& role) {
    auto snap = MakeRef<Gate::Data::RoleSnap>();
    snap->name = role.name;
    snap->last_login_time = role.last_login_time;
    return snap;
}
Ref<QuenRoleInfo> Face(const QuenRoleInfo& role) {
    auto face = MakeRef<QuenRoleInfo>();
    face->sex = role.sex;
    face->iconId = role.iconId;
    face->iconFrameId = role.iconFrameId;
    face->nameColorId = role.nameColorId;
    face->role_sign = role.role_sign;
    return face;
}

// Each friend of a player gets his whole list again.
struct Lists : Updates {
    explicit Lists(Lobby& lobby) : Updates(lobby, {200, 10}) {}
};

// The player who has sent an application. Null for other mails, and for deleted roles.
Player* ApplicantOf(const Lobby& lobby, const MailData& mail) {
    const auto annex = mail.content.As<MailAnnexFriendApplyData>();
    return annex == nullptr ? nullptr : lobby.Players.Find(annex->FriendInfo->RoleId);
}

}  // namespace

std::vector<Player*> Of(const Player& player) {
    std::vector<Player*> friends;
    for (const auto& kept : *player.Look<QuenFriendInfo>().FriendList)
        if (Player* const one = player.Lobby().Players.Find(kept->RoleId)) friends.push_back(one);
    return friends;
}

Ref<FriendInfo> Describe(const Player& player) {
    const auto& race = player.Look<QuenRaceInfo>();
    auto info = Mention(player);
    info->RoleSnap = Snap(*player.Role);
    info->QuenRoleInfo = Face(*player.Role);
    info->State = player.IsInGame() ? race.state : PlayerState::Offline;
    info->SegmentScore = race.segmentScore;
    return info;
}

Ref<List> Describe(const std::vector<Player*>& players) {
    auto list = MakeRef<List>();
    for (const Player* const player : players) list->Add(Describe(*player));
    return list;
}

void Befriend(Player& player, Player& other) {
    const auto keep = [](Player& one, const Player& friendOfHis) {
        one.Get<QuenFriendInfo>().FriendList->Add(Mention(friendOfHis));
        Forget(one, friendOfHis);
    };
    keep(player, other);
    keep(other, player);
    Push(player);
    Push(other);
    player.Lobby().On<Befriended>()(player, Befriended{other});
    player.Lobby().On<Befriended>()(other, Befriended{player});
}

void SetBadge(Player& player, bool hasNew) {
    using namespace Kavra::Data::Badges;
    if ((Flags::Get(player, kBadge) == kNew) != hasNew) Flags::Set(player, kBadge, hasNew ? kNew : kSeen);
}

void Apply(const Player& from, Player& to) {
    auto annex = MakeRef<MailAnnexFriendApplyData>();
    annex->FriendInfo = Mention(from);
    auto mail = MakeRef<MailData>();
    mail->from = from.Role->name;
    mail->content = annex;
    Mails::Send(to, mail);
    SetBadge(to, true);
}

std::vector<Application> ApplicationsTo(const Player& player) {
    std::vector<Application> applications;
    for (const Ref<MailData>& mail : player.Look<MailBox>().Mails->Values())
        if (Player* const from = ApplicantOf(player.Lobby(), *mail)) applications.push_back({mail, from});
    return applications;
}

void Forget(Player& player, const Player& applicant) {
    for (const Application& one : ApplicationsTo(player))
        if (one.From == &applicant) player.Get<MailBox>().Mails->Remove(one.Mail->uuid);
    if (ApplicationsTo(player).empty()) SetBadge(player, false);
}

void SetState(Player& player, PlayerState state) {
    if (std::exchange(player.Get<QuenRaceInfo>().state, state) != state) PushToFriends(player);
}

void Push(const Player& player) {
    if (!player.IsInGame()) return;
    auto notify = MakeRef<CL_UpdateFriendNty>();
    notify->FriendList = Describe(Of(player));
    player.Push(notify);
}

void PushToFriends(const Player& player) {
    Lobby& lobby = player.Lobby();
    auto& lists = lobby.Get<Lists>();
    for (const Player* const one : Of(player))
        if (one->IsInGame())
            lists.Tell(one->Id(), [&lobby, id = one->Id()] {
                if (const Player* const there = lobby.Players.Find(id)) Push(*there);
            });
}

}  // namespace Gate::Server::Friends
