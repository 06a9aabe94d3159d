#include <algorithm>

#include "app/core/Busy.h"
#include "app/core/GameGlobal.h"
#include "app/ui/Doors.h"
#include "app/ui/OrganizeRoomArgs.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "client/modules/ActivityModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "client/modules/RaceModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Info::GameMode;
using Kavra::Data::Info::PlayerNumMode;
using Varnis::Ref;
using Varnis::Task;

namespace {

constexpr std::int32_t kCasualTeam = 1;

// What the player wants to race in. A casual race also asks with whom.
class RaceModeWnd final : public UIBaseWnd {
protected:
    Task<> OnAwake() override {
        content_ = View()->Child<Kui::Component>("Content");
        branch_ = View()->Child<Kui::Component>("BranchSelectPop");
        const auto showBranch = View()->Controller("ShowBranchSelect");
        OnClick(*content_, "RestBtn", [showBranch] { showBranch->Select(1); });
        OnClick(*View(), "BranchSelBackBtn", [showBranch] { showBranch->Select(0); });
        LeadTo(*content_, "StoryBtn", UITag::StoryMode);
        LeadTo(*content_, "MatchBtn", UITag::SimulationTraining);
        LeadTo(*content_, "RacingBtn", UITag::TimingRace, true);
        LeadTo(*content_, "RankingBtn", UITag::RankingRace, true);
        LeadTo(*View(), "SearchRoomBtn", UITag::SearchRoom);
        OnClick(*branch_, "SingleBtn", [this] { static_cast<void>(RaceAlone()); });
        OnClick(*branch_, "GroupBtn", [this] { RaceWithFriends(); });
        OnClick(*View(), "ContentBackBtn", [this] { static_cast<void>(GoBack()); });
        static_cast<void>(ShowSegment());
        co_return;
    }
    void OnShown() override {
        Utilities::RefreshFunctionView(Ref<Kui::Node>(shared_from_this()).As<UIBaseWnd>());
        UIBaseWnd::OnShown();
        CentreModes();
    }
    void OnResume() override {
        UIBaseWnd::OnResume();
        branch_->Controller("showMatch")->Select(0);
        static_cast<void>(ShowSegment());
    }

private:
    static void OnClick(const Kui::Component& parent, const char* button, std::function<void()> action) {
        parent.Child(button)->OnClick().Add(std::move(action));
    }
    void LeadTo(const Kui::Component& parent, const char* button, UITag next, bool staysIfLocked = false) {
        Doors::Lead(parent.Child(button), next);
        OnClick(parent, button, [this, next, staysIfLocked] {
            if (!staysIfLocked || !IsLocked(Utilities::GetUIInfo(next).TagName)) Leave(next);
        });
    }
    static bool IsLocked(std::string_view tag) { return Utilities::IsUITagLock(tag, true); }

    void Leave(UITag next, const Ref<IArgs>& args = nullptr) {
        Close();
        UIManager::Instance().OpenUI(next, args);
    }

    static void Choose(PlayerNumMode players) {
        const auto data = GameGlobal::Client()->GameDataModule;
        data->GameMode = GameMode::REST;
        data->PlayerNumMode = players;
        data->CurrentTeamTemplateId = kCasualTeam;
    }

    // Some may not be on offer. The others stand in the middle.
    void CentreModes() const {
        const float width = content_->Size().X;
        float left = width, right = 0;
        for (const Kui::Ref<Kui::Node>& mode : content_->Children()) {
            if (!mode->Shows()) continue;
            left = std::min(left, mode->Position().X);
            right = std::max(right, mode->Position().X + mode->Size().X);
        }
        const Kui::Vector2 way((width - left - right) / 2, 0);
        for (const Kui::Ref<Kui::Node>& mode : content_->Children())
            mode->SetPosition(mode->Position() + way);
    }

    // A second tap waits for the first one's answer.
    Task<> RaceAlone() {
        if (isBusy_ || IsLocked("Match")) co_return;
        const auto alive = shared_from_this();
        const Busy busy(isBusy_);
        Choose(PlayerNumMode::SINGLE);
        const bool isLooking = co_await GameGlobal::Client()->GameMatchModule->StartSingleMatch(kCasualTeam);
        // The server's push may have opened the next window already.
        if (isLooking && !IsDisposed()) Leave(UITag::Match);
    }
    void RaceWithFriends() {
        if (IsLocked("OrganizeRoom")) return;
        Choose(PlayerNumMode::MULTIPLE);
        Leave(UITag::OrganizeRoom, Varnis::MakeRef<OrganizeRoomArgs>());
    }

    Task<> GoBack() {
        Close();
        if (co_await GameGlobal::ActivityModule()->IsWeekSignReward())
            UIManager::Instance().OpenUI(UITag::WeekSignWnd);
    }

    // The player's rank, on the button of the ranked race.
    Task<> ShowSegment() {
        const auto alive = shared_from_this();
        const std::int32_t score = co_await GameGlobal::RaceModule()->GetSegment();
        if (IsDisposed()) co_return;
        const auto segment = GameDataManager::Instance().GetSegment(score);
        const auto button = content_->Child<Kui::Component>("RankingBtn");
        button->Child("SegmentTxt")->SetText(GameDataManager::Lang(segment->Name));
        button->Child("iconLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common, segment->Icon));
    }

    Kui::Ref<Kui::Component> content_;
    Kui::Ref<Kui::Component> branch_;
    bool isBusy_ = false;
};

}  // namespace

Ref<UIBaseWnd> MakeRaceModeWnd() {
    return Varnis::MakeRef<RaceModeWnd>();
}

}  // namespace Quen
