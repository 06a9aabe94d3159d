#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/core/figures/CommonSkelo.h"
#include "app/screens/modes/Starts.h"
#include "app/screens/results/RankDisplay.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/Dates.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonTopRightBar.h"
#include "client/modules/EventConstants.h"
#include "client/modules/RaceModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Info::GameMode;
using Varnis::Ref;
using Varnis::Task;

namespace {

constexpr std::int32_t kHowToPlay = 20001;

// Ranked races: the player's rank, the season, and the way into a race, alone or with friends.
class RankingRaceWnd final : public StartWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        Part<CommonTopRightBar>("RankingRaceHomePage/commonTopRightBar")->SetItemId({2, 3});
        OnTap("RankingRaceHomePage/tipsBtn",
              [] { FloatingTipsManager::Instance().ShowGamePlayDialog(kHowToPlay); });
        OnTap("RankingRaceHomePage/sngleRaceBtn", [this] { return RaceAlone(); });
        OnTap("RankingRaceHomePage/teamRaceBtn", [this] {
            Close();
            OpenRoomFor(GameMode::RANK);
        });
        LeadTo("RankingRaceHomePage/BackBtn", UITag::RaceMode);
        LeadTo("RankingRaceHomePage/LastRewardBtn", UITag::GameReward);
        LeadTo("RankingRaceHomePage/CompetitionSeasonBtn", UITag::CompetitionSeasonInfo);
        OnEvent(Kavra::Client::EventConstants::OnRaceInfoUpdate, [this] { return ShowProgress(); });
    }
    Task<> Refresh() override {
        ShowOwnFigure(Part<Kui::Graph>("RankingRaceHomePage/roleModelGraph"));
        return ShowProgress();
    }
    void OnHide() override {
        badge_.SkeloObjDispose();
        AudioMixerManager::Instance().StopAndClearEffectAudio();
    }

private:
    Kui::Ref<Kui::Component> Home() const { return Part<Kui::Component>("RankingRaceHomePage"); }

    Task<> RaceAlone() {
        if (co_await Here(LookForMatch(GameMode::RANK))) LeaveTo(UITag::Match);
    }

    Task<> ShowProgress() {
        Begin(ShowOwnRank());
        ShowSeason();
        // A new season may have begun since the login.
        co_await Here(GameGlobal::RaceModule()->C2S_GetSeasonId());
        ShowSeason();
    }
    Task<> ShowOwnRank() {
        const std::int32_t score = co_await Here(GameGlobal::RaceModule()->GetSegment());
        const auto rank = ShowRank(*Home(), score, "SegmentTxt", "SegmentProcessTxt");
        Home()->Controller("showNumber")->Select(rank->BigLv > 1);
        const auto next = GameDataManager::Instance().GetSegmentByLv(rank->Lv + 1);
        Home()->Child("ProgressLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common, next->Icon));

        co_await Here(ShowBadge(badge_, Home()->Child<Kui::Graph>("TierGraph"), *rank));
    }

    void ShowSeason() const {
        const auto season =
            GameDataManager::Instance().SeasonTemplate.Get(GameGlobal::RaceModule()->SeasonRaceId);
        if (!season) return;
        Home()
            ->Child("seasonBannerLoader")
            ->SetIcon(Utilities::GetItemUrl(UITag::Common, season->SeasonBanner));
        const auto day = [](const Varnis::Text& time) {
            return DayText(Varnis::DateTime::Parse(time.View()));
        };
        Home()
            ->Child("seasonOpenTimeTxt")
            ->SetText(Lang("赛季时间 {0}-{1}", day(season->StartTime), day(season->EndTime)));
    }

    CommonSkelo badge_;
};

}  // namespace

Ref<UIBaseWnd> MakeRankingRaceWnd() {
    return Varnis::MakeRef<RankingRaceWnd>();
}

}  // namespace Quen
