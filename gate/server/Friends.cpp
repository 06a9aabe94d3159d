#include "gate/server/Friends.h"

#include <utility>

#include "gate/server/Lobby.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/role/Progress.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::Proto::QuenRaceInfo;

namespace Gate::Server::Friends {

std::vector<Player*> Of(const Player& player) {
    std::vector<Player*> friends;
    for (const auto& kept : *player.Get<QuenFriendInfo>().FriendList)
        if (Player* const one = player.Lobby().Players.Find(kept->RoleId)) friends.push_back(one);
    return friends;
}

Ref<FriendInfo> Describe(const Player& player) {
    const auto& race = player.Get<QuenRaceInfo>();
    const auto& likes = player.Get<QuenRankInfo>();
    auto info = MakeRef<FriendInfo>();
    info->RoleId = player.Id();
    info->AccountId = player.Role->account_uuid;
    info->RoleSnap = player.Snap();
    info->QuenRoleInfo = player.Role;
    info->State = player.IsInGame() ? race.state : PlayerState::Offline;
    info->SegmentScore = race.segmentScore;
    info->Achieve = player.Get<AchievementData>().AchievePoint;
    info->Like = likes.Like;
    const bool isOfThisWeek = ServerClock::WeekOf(likes.LikeWeekTime) == player.Lobby().Clock.Week();
    info->WeekLike = isOfThisWeek ? likes.LikeWeek : 0;
    return info;
}

Ref<List> Describe(const std::vector<Player*>& players) {
    auto list = MakeRef<List>();
    for (const Player* const player : players) list->Add(Describe(*player));
    return list;
}

void SetState(Player& player, PlayerState state) {
    if (std::exchange(player.Get<QuenRaceInfo>().state, state) == state) return;
    for (const Player* const one : Of(player)) Push(*one);
}

void Push(const Player& player) {
    if (!player.IsInGame()) return;
    auto notify = MakeRef<CL_UpdateFriendNty>();
    notify->FriendList = Describe(Of(player));
    player.Push(notify);
}

}  // namespace Gate::Server::Friends
