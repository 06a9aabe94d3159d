#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/RowOf.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/BaseItem.h"
#include "app/ui/widgets/CommonLeftTabNew.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/EventConstants.h"
#include "client/modules/RaceModule.h"
#include "protocol/messages/role/Players.schema.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Ref;
using Varnis::Task;
using SegmentRow = Ref<Kavra::Data::Rows::Segment>;
using SeasonReward = Ref<Kavra::Data::Rows::SeasonReward>;
using SegmentReward = Ref<Kavra::Data::Rows::SegmentReward>;

namespace {

template <class Row>
std::vector<Ref<Row>> AllOf(const auto& sheet) {
    std::vector<Ref<Row>> rows;
    for (const auto& [id, row] : sheet) rows.push_back(row);
    return rows;
}

// The rewards for each rank: one for reaching it, and one at the end of the season.
class GameRewardWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        seasonRewards_.Begin(
            Part<Kui::List>("CompetitionSeason/RewardList"),
            [this](const SeasonReward& data, Kui::Component& row) { ShowSeasonReward(*data, row); });
        LeadTo("backBtn", UITag::RankingRace);
        OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return Refresh(); });
        Part<CommonLeftTabNew>("leftTab")->InitComp(
            {{Lang("冲段奖励"), "tab_icon_pws_cdjl"}, {Lang("赛季奖励"), "tab_icon_pws_sjjl"}},
            [this](int tab) { SetPage("ShowSegment", tab == 0); }, 0, true);
    }
    Task<> Refresh() override {
        const std::int32_t score = co_await Here(GameGlobal::RaceModule()->GetSegment());
        Raise(score);
        ShowSeasonRewards();
        Begin(AskForBest());
        const auto character = GameGlobal::CharacterModule();
        const auto profile = co_await Here(character->GetOtherPlayerDetailInfo(character->GetUuid()));
        bestEver_ =
            GameDataManager::Instance().GetSegment(std::max(score, profile ? profile->MaxSegment : 0));
        co_await Here(ShowSegmentRewards());
    }

private:
    // ---- For reaching a rank

    Task<> ShowSegmentRewards() {
        const auto rewards =
            AllOf<Kavra::Data::Rows::SegmentReward>(GameDataManager::Instance().SegmentRewardTemplates);
        const auto cells = Part<Kui::Component>("Segment/rewardPackage");
        for (std::size_t i = 0; i < rewards.size(); ++i)
            if (const auto cell = cells->Child<Kui::Component>("reward" + std::to_string(i)))
                co_await Here(ShowSegmentReward(cell, rewards[i]));
    }

    Task<> ShowSegmentReward(Ref<Kui::Component> cell, SegmentReward data) {
        const SegmentRow rank = GameDataManager::Instance().GetSegmentTemplate(data->NeedRank);
        cell->Controller("tier")->Select(std::clamp(rank->BigLv, 1, 6) - 1);
        cell->Child("rankLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common, rank->Icon));
        cell->Child("iconLoader")->SetIcon(Utilities::GetItemIconUrl(data->ItemId));
        cell->Child("segTxt")->SetText(Lang("段位达到{0}", Lang(rank->Name)));
        cell->Child("countTxt")->SetText(std::string(data->Count));
        OnTap(cell->Child("RewardBtn"), [this, id = data->Id] { return Receive(id); });
        const bool isReached = bestEver_->Lv >= rank->Lv;
        const bool isTaken =
            isReached && co_await Here(GameGlobal::RaceModule()->GetSegmentRewardFlag(data->Flag));
        cell->Controller("showRewardGet")->Select(isReached && !isTaken);
        cell->Controller("showGeted")->Select(isTaken);
        cell->Controller("isGray")->Select(!isReached);
    }

    Task<> Receive(std::int32_t id) {
        if (co_await Here(GameGlobal::RaceModule()->ReceiveSegmentReward(id)) == 1)
            co_await Here(ShowSegmentRewards());
    }

    // ---- At the end of the season, for the player's highest rank in it. Without a race there is none.

    Task<> AskForBest() {
        const auto character = GameGlobal::CharacterModule();
        const auto season = co_await Here(character->MatchDetailInfoRequest(
            GameGlobal::RaceModule()->SeasonRaceId, character->GetAccountUuid()));
        if (!season) co_return;
        using enum Kavra::Data::SeasonInfoEnum;
        Raise(season->Get(maxSegmentScore));
        hasRaced_ = season->Get(raceCount) > 0;
        ShowSeasonRewards();
    }

    void Raise(std::int32_t score) {
        const SegmentRow rank = GameDataManager::Instance().GetSegment(score);
        if (!best_ || rank->Lv > best_->Lv) best_ = rank;
    }
    void ShowSeasonRewards() {
        seasonRewards_.Fill(
            AllOf<Kavra::Data::Rows::SeasonReward>(GameDataManager::Instance().SeasonRewardTemplate));
        // The player's row comes second, so that the rank below is visible as well.
        const auto& rows = seasonRewards_.Data();
        const int index = RowOf(rows, [&](const SeasonReward& row) { return row->NeedRank == best_->Id; });
        if (std::exchange(ownRow_, index) != index)
            seasonRewards_.List()->ScrollToRow(std::max(index - 1, 0), false, true);
    }

    void ShowSeasonReward(const Kavra::Data::Rows::SeasonReward& data, Kui::Component& row) const {
        const SegmentRow rank = GameDataManager::Instance().GetSegmentTemplate(data.NeedRank);
        row.Controller("showStar")->Select(std::min(rank->Star, 5));
        row.Child("starNumTxt")->SetText("X" + std::to_string(rank->Star));
        row.Child("iconLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common, rank->Icon));
        row.Child("segTxt")->SetText(Lang(rank->Name));
        row.Controller("showReach")->Select(best_->Lv >= rank->Lv);
        row.Controller("isMine")->Select(best_->Lv != rank->Lv ? "other" : hasRaced_ ? "mine" : "waits");
        for (int i = 0; i < 2 && i < data.RewardItem->Count(); ++i)
            ShowItem(*row.Child<BaseItem>("reward" + std::to_string(i + 1)),
                     *row.Child("rewardName" + std::to_string(i) + "Txt"), *(*data.RewardItem)[i]);
    }

    static void ShowItem(BaseItem& cell, Kui::Node& name, const Utilities::Item& item) {
        const auto row = GameDataManager::Instance().GetItemDetail(item.id);
        if (!row) return;
        cell.SetItemInfo(row);
        cell.SetCount(item.num);
        name.SetText(Lang(row->Name));
    }

    Rows<SeasonReward> seasonRewards_;
    SegmentRow bestEver_;
    SegmentRow best_;  // the highest rank in this season
    int ownRow_ = -1;
    bool hasRaced_ = true;
};

}  // namespace

Ref<UIBaseWnd> MakeGameRewardWnd() {
    return Varnis::MakeRef<GameRewardWnd>();
}

}  // namespace Quen
