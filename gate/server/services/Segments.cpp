#include "framework/core/util/NumberText.h"
#include "gate/server/Flags.h"
#include "gate/server/Mails.h"
#include "gate/server/News.h"
#include "gate/server/Profiles.schema.h"
#include "gate/server/Rewards.h"
#include "gate/server/Seasons.h"
#include "gate/server/Services.h"

using namespace Varnis;
using namespace Kavra::Data::Proto;
using Kavra::Data::ItemSourceEnum;

namespace Gate::Server {

namespace {

std::int32_t GetSeason(Player& player, const CLGetSeasonIdReq&, CLGetSeasonIdRsp& answer) {
    answer.SeasonId = Seasons::Current(player.Lobby());
    return OK;
}

std::int32_t IsTaken(Player& player, const CLGetSegmentRewardFlagReq& request,
                     CLGetSegmentRewardFlagRsp& answer) {
    answer.IsReceive = Flags::Get(player, request.flag) != 0;
    return OK;
}

// Gives the reward of a segment once, to a player who has reached it.
std::int32_t TakeReward(Player& player, const CLReceiveSegmentRewardReq& request,
                        CLReceiveSegmentRewardRsp& answer) {
    Lobby& lobby = player.Lobby();
    const auto reward = lobby.Tables().TryGetSegmentRewardTemplate(request.Id);
    if (reward == nullptr || Flags::Get(player, reward->Flag) != 0) return answer.CODE_ERROR;
    if (Seasons::SegmentOf(player)->Lv < lobby.Tables().GetSegmentTemplate(reward->NeedRank)->Lv)
        return answer.CODE_ERROR;
    std::int64_t count = 0;
    TryParseNumber(reward->Count, count);
    Goods goods(reward->ItemId, count);
    if (reward->Drop != 0) goods.Add(Rewards::Draw(player, reward->Drop));
    Flags::Set(player, reward->Flag, 1);
    Bags::Give(player, goods, ItemSourceEnum::None);
    return OK;
}

// ---- When a season is over

// The reward is that of the highest segment in the season.
void SendSeasonReward(Player& player, std::int32_t score) {
    constexpr std::int32_t letter = 2;
    const Lobby& lobby = player.Lobby();
    const auto segment = lobby.Tables().GetSegment(score);
    for (const auto& reward : lobby.Tables().SeasonRewardTemplate.Values())
        if (reward->NeedRank == segment->Id)
            Mails::Send(player, letter, Goods(reward->RewardItem),
                        {Value(lobby.Lang(player, segment->Name))});
}

void EndSeasons(Player& player) {
    const Lobby& lobby = player.Lobby();
    if (!lobby.HasTables()) return;
    for (const auto& [id, season] : *player.Get<Statistics>().Seasons) {
        const auto row = lobby.Tables().SeasonTemplate.Get(id);
        if (row == nullptr || lobby.Clock.IsBetween("", row->EndTime.View())) continue;
        const std::string flag = "fSeasonReward_" + std::to_string(id);
        if (Flags::Get(player, flag) != 0) continue;
        Flags::Set(player, flag, 1);
        SendSeasonReward(player, season->MaxSegmentScore);
    }
}

// The client looks at the profile again: the next season may have begun, or a race was over for the player
// while he was away.
void Begin(Player& player) {
    EndSeasons(player);
    Seasons::PushProfile(player);
}

}  // namespace

void AddSegments(Services& services) {
    services.Handle(GetSeason);
    services.Handle(IsTaken);
    services.Handle(TakeReward);
    services.Lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) { Begin(player); });
    services.Lobby.On<DayBegan>().Add([](Player& player, const DayBegan&) { Begin(player); });
}

}  // namespace Gate::Server
