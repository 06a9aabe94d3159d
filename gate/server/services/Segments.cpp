#include <algorithm>

#include "framework/core/util/NumberText.h"
#include "gate/server/Flags.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/Mails.h"
#include "gate/server/News.h"
#include "gate/server/Profiles.schema.h"
#include "gate/server/Rewards.h"
#include "gate/server/Seasons.h"
#include "gate/server/Services.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Proto;
using Kavra::Data::ItemSourceEnum;
using Kavra::Data::Table::Data::SegmentReward;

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

// A rank that was reached once counts for ever.
bool HasReached(const Player& player, const SegmentReward& reward) {
    const auto& tables = player.Lobby().Tables();
    return tables.GetSegment(Seasons::MostPoints(player))->Lv >=
           tables.GetSegmentTemplate(reward.NeedRank)->Lv;
}

// Ranked races open at a level.
bool MayRace(const Player& player) {
    const auto& tables = player.Lobby().Tables();
    const auto races = tables.GetFunction("RankingRace");
    return races == nullptr || tables.GetLevelAndExpByExp(player.Role->exp).Level >= races->Level;
}

// Shows whether a reward waits where the player may already go.
void UpdateBadge(Player& player) {
    constexpr std::string_view flag = "redRank";
    const auto rewards = player.Lobby().Tables().SegmentRewardTemplates.Values();
    const bool waits = MayRace(player) && std::ranges::any_of(rewards, [&](const auto& reward) {
                           return Flags::Get(player, reward->Flag) == 0 && HasReached(player, *reward);
                       });
    const std::int32_t badge = waits ? Kavra::Data::Badges::kNew : Kavra::Data::Badges::kSeen;
    if (Flags::Get(player, flag) != badge) Flags::Set(player, flag, badge);
}

// Gives the reward of a segment once, to a player who has reached it.
std::int32_t TakeReward(Player& player, const CLReceiveSegmentRewardReq& request,
                        CLReceiveSegmentRewardRsp& answer) {
    Lobby& lobby = player.Lobby();
    const auto reward = lobby.Tables().TryGetSegmentRewardTemplate(request.Id);
    if (reward == nullptr || Flags::Get(player, reward->Flag) != 0 || !HasReached(player, *reward))
        return answer.CODE_ERROR;
    std::int64_t count = 0;
    TryParseNumber(reward->Count, count);
    Goods goods(reward->ItemId, count);
    if (reward->Drop != 0) goods.Add(Rewards::Draw(player, reward->Drop));
    Flags::Set(player, reward->Flag, 1);
    UpdateBadge(player);
    Bags::Give(player, goods, ItemSourceEnum::None);
    return OK;
}

// ---- When a season is over

bool WaitsInLetter(const Player& player, std::int32_t item) {
    return std::ranges::any_of(player.Look<MailBox>().Mails->Values(), [&](const auto& mail) {
        return Kavra::Data::Info::MessageDataEx::IsLetter(*mail) && Mails::AttachedTo(*mail).Count(item) > 0;
    });
}

// Whether this is a piece that one has for good, as a frame or an outfit in its gift, and the player does not
// have it.
bool Lacks(const Player& player, std::int32_t item) {
    const auto row = player.Lobby().Tables().GetItemDetail(item);
    if (item <= Kavra::Data::Info::Bag::VirtualMax || row == nullptr || Bags::Count(player, item) > 0 ||
        WaitsInLetter(player, item))
        return false;
    if (!Rewards::IsGift(*row)) return true;
    return std::ranges::all_of(Rewards::Inside(player, *row, 1), [&](const auto& inside) {
        const auto piece = player.Lobby().Tables().GetItemDetail(inside.first);
        return piece != nullptr && piece->ItemClass == Kavra::Data::ItemClasses::kClothes &&
               Bags::Count(player, inside.first) == 0;
    });
}

// The reward is that of the highest segment in the season, with the pieces of those below that the player has
// missed on his way.
void SendSeasonReward(Player& player, std::int32_t score) {
    const Lobby& lobby = player.Lobby();
    const auto segment = lobby.Tables().GetSegment(score);
    Goods goods;
    for (const auto& reward : lobby.Tables().SeasonRewardTemplate.Values()) {
        const std::int32_t level = lobby.Tables().GetSegmentTemplate(reward->NeedRank)->Lv;
        for (const auto& [item, count] : Goods(reward->RewardItem))
            if (level == segment->Lv || (level < segment->Lv && Lacks(player, item))) goods.Add(item, count);
    }
    Mails::Send(player, Kavra::Data::Letters::kSeason, goods, {Value(lobby.Lang(player, segment->Name))});
}

void EndSeasons(Player& player) {
    const Lobby& lobby = player.Lobby();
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
    UpdateBadge(player);
    Seasons::PushProfile(player);
}

}  // namespace

void AddSegments(Services& services) {
    services.Handle(GetSeason);
    services.Handle(IsTaken);
    services.Handle(TakeReward);
    services.Lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) { Begin(player); });
    services.Lobby.On<DayBegan>().Add([](Player& player, const DayBegan&) { Begin(player); });
    services.Lobby.On<ScoreChanged>().Add([](Player& player, const ScoreChanged&) { UpdateBadge(player); });
    services.Lobby.On<GoodsGained>().Add([](Player& player, const GoodsGained& news) {
        if (news.Gained.Count(Kavra::Data::Items::kExperience) > 0) UpdateBadge(player);
    });
}

}  // namespace Gate::Server
