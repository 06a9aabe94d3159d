#include "app/screens/story/ResultPage.h"

#include <algorithm>

#include "app/battle/session/MatchManager.h"
#include "app/battle/session/StoryConditions.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"

namespace Quen {

using Varnis::Task;

void ResultPage::OnAwake() {
    Part<Kui::Button>("storyResultButtons/returnBtn")->SetCallsForFocus(true);
    OnTap("storyResultButtons/returnBtn", [this] {
        Hide();
        Left();
    });
    OnTap("storyResultButtons/nextBtn", [this] { WantedAgain(result_->PointId); });
    goals_.Begin(Part<Kui::List>("resultItemList"),
                 [this](std::int32_t condId, Kui::Component& row) { ShowGoal(condId, row); });
}

void ResultPage::Open(Result result) {
    result_ = std::move(result);
    Show();
}

Task<> ResultPage::Refresh() {
    // In seconds. The player sees the stars before the window with the rewards covers them.
    constexpr float kBeforeGoals = 0.6f, kBeforeRewards = 1.2f;
    SetPage("showWin", result_->IsWin);
    SetPage("showButton", false);
    Part("lost")->SetText(result_->WhyLost);
    View()->Transition("resultAnim")->Play();
    goals_.Fill({});
    ShowOwnFigure(Part<Kui::Graph>("figure"), result_->IsWin ? Mood::Glad : Mood::Brave);
    if (result_->IsWin) PlayEffect(Part<Kui::Graph>("effectGraph"), "故事模式/挑战成功/storyresult");
    co_await Here(Utilities::Delay(kBeforeGoals));
    const auto place = Kavra::Data::GameDataManager::Instance().GetStoryLevelPoint(result_->PointId);
    if (place) goals_.Fill({place->RewardCond->begin(), place->RewardCond->end()});
    co_await Here(Utilities::Delay(kBeforeRewards));
    co_await Here(MatchManager::Instance().Solo.Reports.Collect());
    Paid();
    while (UIManager::Instance().GetUI(UITag::CommonReward)) co_await Here(Utilities::Delay(0));
    SetPage("showButton", true);
    Part<Kui::Component>("storyResultButtons")->Transition("enter")->Play();
}

void ResultPage::ShowGoal(std::int32_t condId, Kui::Component& row) {
    const bool isMet = std::ranges::count(result_->CompeteCondId, condId) > 0;
    row.Child("infoTxt")->SetText(StoryConditions::TextOf(condId));
    row.Controller("showClear")->Select(0);
    const Kui::Ref<Kui::Node> node = row.shared_from_this();
    Begin(ComeIn(goals_.List()->IndexOfRow(row), node.As<Kui::Component>(), isMet));
}

// The rows appear one after another, each with a star if its condition was met.
Task<> ResultPage::ComeIn(int index, Kui::Ref<Kui::Component> row, bool isMet) {
    constexpr float kApart = 0.15f, kUntilStar = 0.3f;
    const auto enter = row->Transition("enter");
    enter->Play({.Delay = 0, .From = 0, .To = 0});
    co_await Here(Utilities::Delay(static_cast<float>(index) * kApart));
    enter->Play();
    co_await Here(Utilities::Delay(kUntilStar));
    if (!isMet) co_return;
    row->Controller("showClear")->Select(1);
    row->Transition("show")->Play();
    PlayEffect(row->Child<Kui::Graph>("effectGraph"), "故事模式/加星/storyaddstar");
}

}  // namespace Quen
