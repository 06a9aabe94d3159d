#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/modes/Starts.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "client/modules/ActivityModule.h"
#include "client/modules/RaceModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Info::GameMode;
using Varnis::Ref;
using Varnis::Task;

namespace {

// The choice of what to play. For a casual race the player also chooses whether to play alone or with
// friends.
class RaceModeWnd final : public StartWnd {
protected:
    void OnAwake() override {
        OnTap("Content/RestBtn", [this] { SetPage("ShowBranchSelect", "shown"); });
        OnTap(Part<Kui::Component>("BranchSelectPop")->CloseButton(), [this] {
            GiveUpSearch();
            SetPage("ShowBranchSelect", "hidden");
        });
        OnTap("BranchSelectPop/SingleBtn", [this] { return RaceAlone(); });
        OnTap("BranchSelectPop/GroupBtn", [this] { RaceWithFriends(); });
        LeadTo("Content/StoryBtn", UITag::StoryMode);
        LeadTo("Content/MatchBtn", UITag::SimulationTraining);
        LeadTo("Content/RacingBtn", UITag::TimingRace);
        LeadTo("Content/RankingBtn", UITag::RankingRace);
        LeadTo("SearchRoomBtn", UITag::SearchRoom);
        OnTap("ContentBackBtn", [this] {
            Close();
            return ShowWeekSign();
        });
    }
    void OnShown() override {
        Utilities::RefreshFunctionView(*this);
        CentreModes();
    }
    void OnHide() override { SetPage("ShowBranchSelect", "hidden"); }
    // Shows the player's rank on the button of the ranked race.
    Task<> Refresh() override {
        const std::int32_t score = co_await Here(GameGlobal::RaceModule()->GetSegment());
        const auto segment = GameDataManager::Instance().GetSegment(score);
        Part("Content/RankingBtn/SegmentTxt")->SetText(Lang(segment->Name));
        Part("Content/RankingBtn/iconLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common, segment->Icon));
    }

private:
    // Also tells the player the reason.
    static bool IsLocked(UITag next) {
        return Utilities::IsUITagLock(Utilities::GetUIInfo(next).TagName, true);
    }

    Task<> RaceAlone() {
        if (IsLocked(UITag::Match)) co_return;
        // The server may push the match, which opens the next window, before it answers this request.
        if (co_await Here(LookForMatch(GameMode::REST))) LeaveTo(UITag::Match);
    }
    void RaceWithFriends() {
        if (IsLocked(UITag::OrganizeRoom)) return;
        Close();
        OpenRoomFor(GameMode::REST);
    }

    static Task<> ShowWeekSign() {
        if (co_await GameGlobal::ActivityModule()->IsWeekSignReward())
            UIManager::Instance().OpenUI(UITag::WeekSignWnd);
    }

    // Some modes may be hidden. The visible ones are centred.
    void CentreModes() const {
        const auto content = Part<Kui::Component>("Content");
        const float width = content->Size().X;
        float left = width, right = 0;
        for (const Kui::Ref<Kui::Node>& mode : content->Children()) {
            if (!mode->Shows()) continue;
            left = std::min(left, mode->Position().X);
            right = std::max(right, mode->Position().X + mode->Size().X);
        }
        const Kui::Vector2 way((width - left - right) / 2, 0);
        for (const Kui::Ref<Kui::Node>& mode : content->Children()) mode->SetPosition(mode->Position() + way);
    }
};

}  // namespace

Ref<UIBaseWnd> MakeRaceModeWnd() {
    return Varnis::MakeRef<RaceModeWnd>();
}

}  // namespace Quen
