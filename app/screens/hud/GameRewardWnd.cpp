#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/GContentList.h"
#include "app/ui/content/KuiExtensions.h"
#include "app/ui/widgets/BaseItem.h"
#include "app/ui/widgets/CommonLeftTabNew.h"
#include "client/modules/RaceModule.h"
#include "framework/core/util/Format.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Format;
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

// What one gets for each rank: once when it is reached, and at the end of the season.
class GameRewardWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    Task<> OnAwake() override {
        gContent_ = Varnis::MakeRef<GContent>(View());
        seasonGList_ = std::make_unique<GContentList<SeasonReward>>(
            (gContent_ > "CompetitionSeason" > "RewardList")->list);
        gContent_->GetChild("backBtn")->onClick().Add([this] {
            Close();
            UIManager::Instance().OpenUI(UITag::RankingRace);
        });
        Refresh();
        InitLeftTab();
        co_return;
    }
    void OnResume() override { Refresh(); }
    void Disposing() override {
        seasonGList_ = nullptr;
        UIBaseWnd::Disposing();
    }

private:
    void InitLeftTab() {
        leftTab_ = gContent_->GetChild("leftTab")->GetRoot<CommonLeftTabNew>();
        leftTab_->InitComp(
            {{GameDataManager::Lang("冲段奖励"), "tab_icon_pws_cdjl"},
             {GameDataManager::Lang("赛季奖励"), "tab_icon_pws_sjjl"}},
            [this](int index) { SetTabSelect(index); }, 0, true);
    }
    void SetTabSelect(int index) const {
        gContent_->GetChild("ShowSegment")->selectedIndex(index == 0 ? 1 : 0);
    }

    void Refresh() {
        SetTabSelect(0);
        if (leftTab_) leftTab_->ItemSelect(0);
        static_cast<void>(RefreshSegmentReward());
        static_cast<void>(RefreshSeasonRewardList());
    }

    static Task<SegmentRow> OwnSegment() {
        const std::int32_t score = co_await GameGlobal::RaceModule()->GetSegment();
        co_return GameDataManager::Instance().GetSegment(score);
    }

    // ---- For reaching a rank

    Task<> RefreshSegmentReward() {
        const Ref<Kui::Node> self(shared_from_this());
        const SegmentRow own = co_await OwnSegment();
        const auto cells = gContent_ > "Segment" > "rewardPackage";
        const auto rewards =
            AllOf<Kavra::Data::Rows::SegmentReward>(GameDataManager::Instance().SegmentRewardTemplates);
        for (std::size_t i = 0; i < rewards.size() && !IsDisposed(); ++i)
            co_await ShowReward(cells > "reward" + std::to_string(i), rewards[i], own->Lv);
    }

    Task<> ShowReward(Ref<GContentObject> cell, SegmentReward data, int ownLevel) {
        if (!cell) co_return;
        const GameDataManager& tables = GameDataManager::Instance();
        const SegmentRow rank = tables.GetSegmentTemplate(data->NeedRank);
        (cell > "tier")->selectedIndex(std::clamp(rank->BigLv, 1, 6) - 1);
        (cell > "rankLoader")->url(Utilities::GetItemUrl(UITag::Common, std::string_view(rank->Icon)));
        (cell > "iconLoader")->url(Utilities::GetItemIconUrl(data->ItemId));
        (cell > "segTxt")
            ->text(Format(GameDataManager::Lang("段位达到{0}"), GameDataManager::Lang(rank->Name)));
        (cell > "countTxt")->text(std::string_view(data->Count));
        KuiExtensions::AddListenerAsync((cell > "RewardBtn")->onClick(),
                                        [this, id = data->Id] { return Receive(id); });
        const auto show = [&](bool canGet, bool isTaken, bool isFar) {
            (cell > "showRewardGet")->selectedIndex(canGet ? 1 : 0);
            (cell > "showGeted")->selectedIndex(isTaken ? 1 : 0);
            (cell > "isGray")->selectedIndex(isFar ? 1 : 0);
        };
        if (ownLevel < rank->Lv) co_return show(false, false, true);
        const bool isTaken = co_await GameGlobal::RaceModule()->GetSegmentRewardFlag(data->Flag);
        if (!IsDisposed()) show(!isTaken, isTaken, false);
    }

    Task<> Receive(std::int32_t id) {
        const Ref<Kui::Node> self(shared_from_this());
        if (co_await GameGlobal::RaceModule()->ReceiveSegmentReward(id) == 1 && !IsDisposed())
            static_cast<void>(RefreshSegmentReward());
    }

    // ---- At the end of the season

    Task<> RefreshSeasonRewardList() {
        const Ref<Kui::Node> self(shared_from_this());
        playerSeg_ = co_await OwnSegment();
        if (IsDisposed()) co_return;
        if (seasonGList_->Data().empty())
            seasonGList_->SetVirtualList(
                AllOf<Kavra::Data::Rows::SeasonReward>(GameDataManager::Instance().SeasonRewardTemplate),
                [this](int, const SeasonReward& data, const Ref<GContent>& row) {
                    ShowSeasonReward(*data, *row);
                });
        else
            seasonGList_->Refresh();
        // The own rank comes second, so that one sees what lies below it, too.
        const auto& rows = seasonGList_->Data();
        const auto own = std::ranges::find_if(rows, [&](const SeasonReward& row) {
            const auto rank = GameDataManager::Instance().GetSegmentTemplate(row->NeedRank);
            return rank && rank->Lv == playerSeg_->Lv;
        });
        const int index = own != rows.end() ? static_cast<int>(own - rows.begin()) : 0;
        seasonGList_->List()->ScrollToRow(std::max(index - 1, 0), false, true);
    }

    void ShowSeasonReward(const Kavra::Data::Rows::SeasonReward& data, const GContent& row) const {
        const SegmentRow rank = GameDataManager::Instance().GetSegmentTemplate(data.NeedRank);
        row.GetChild("showStar")->selectedIndex(std::min(rank->Star, 4));
        row.GetChild("starNumTxt")->text(Format("X{0}", rank->Star));
        row.GetChild("iconLoader")->url(Utilities::GetItemUrl(UITag::Common, std::string_view(rank->Icon)));
        row.GetChild("segTxt")->text(GameDataManager::Lang(rank->Name));
        row.GetChild("showReach")->selectedIndex(playerSeg_->Lv >= rank->Lv ? 1 : 0);
        row.GetChild("isMine")->selectedIndex(playerSeg_->Lv == rank->Lv ? 1 : 0);
        for (int i = 0; i < 2 && i < data.RewardItem->Count(); ++i)
            SetItem(*row.GetChild("reward" + std::to_string(i + 1)),
                    *row.GetChild("rewardName" + std::to_string(i) + "Txt"), *(*data.RewardItem)[i]);
    }

    static void SetItem(const GContentObject& cell, const GContentObject& name, const Utilities::Item& item) {
        const auto row = GameDataManager::Instance().GetItemDetail(item.id);
        if (!row) return;
        const auto shown = cell.GetRoot<BaseItem>();
        shown->SetItemInfo(row);
        shown->SetCount(item.num);
        name.text(GameDataManager::Lang(row->Name));
    }

    Ref<GContent> gContent_;
    Kui::Ref<CommonLeftTabNew> leftTab_;
    std::unique_ptr<GContentList<SeasonReward>> seasonGList_;
    SegmentRow playerSeg_;
};

}  // namespace

Ref<UIBaseWnd> MakeGameRewardWnd() {
    return Varnis::MakeRef<GameRewardWnd>();
}

}  // namespace Quen
