#include "app/screens/modes/TimeBoardPage.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "client/modules/CharacterModule.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

using Varnis::Task;

std::vector<RankedPlayer> TimeBoardPage::RunsOn(std::int32_t course, bool ofFriends) {
    const auto& ranks = *GameGlobal::Client()->RankModule;
    return RankedPlayers(ranks.TimeRank->Get(ofFriends ? course + ranks.FriendMapKey : course));
}

void TimeBoardPage::ShowWho(const RankedPlayer& run, Kui::Component& view) {
    PlayerNames::Show(*view.Child<Kui::TextField>("PlayerNameTxt"), run.Player->name,
                      run.Player->nameColorId);
    view.Child("PlayerTimeTxt")->SetText(Utilities::GetTimeTxt(static_cast<std::int32_t>(run.Score)));
    view.Child<CharacterHeader>("playerIcon")->ShowFace(*run.Player);
}

void TimeBoardPage::OnAwake() {
    runs_.Begin(Part<Kui::List>("RankingPlayerList"),
                [this](const auto& run, auto& row, int index) { ShowRun(run, row, index); });
    View()->Controller("ShowAll")->OnChange().Add([this] { ShowRuns(); });
    OnTap("RankPackUpBtn", [this] { Slide(false); });
}

void TimeBoardPage::Open(std::int32_t course) {
    course_ = course;
    if (!IsHere()) View()->SetPosition({-View()->Size().X, View()->Position().Y});
    Show();
    Slide(true);
}

Task<> TimeBoardPage::Refresh() {
    ShowRuns();
    co_return;
}

void TimeBoardPage::OnHide() {
    if (slide_) slide_->Stop();
}

void TimeBoardPage::Slide(bool isIn) {
    constexpr double kSeconds = 0.3;
    // The page may still be moving the other way.
    if (slide_) slide_->Stop();
    Kui::Tweens& tweens = Kui::Root::Current().Tweens();
    Kui::Tween& slide = tweens.Start(View()->Position().X, isIn ? 0 : -View()->Size().X, kSeconds);
    slide.SetEase(Kui::Ease::CircularInOut).SetTarget(View()).OnStep([this](float x) {
        View()->SetPosition({x, View()->Position().Y});
    });
    if (!isIn) slide.OnEnd([this] { Hide(); });
    slide_ = tweens.Hold(slide);
}

void TimeBoardPage::ShowCourse(std::int32_t course) {
    course_ = course;
    if (IsHere()) ShowRuns();
}

void TimeBoardPage::ShowRuns() {
    runs_.Fill(RunsOn(course_, View()->Controller("ShowAll")->Selected() == 1));
    const std::vector<RankedPlayer>& runs = runs_.Data();
    SetPage("isEmpty", runs.empty());

    const auto& self = *GameGlobal::CharacterModule()->RoleInfo;
    const auto own = FindOwn(runs);
    const bool isListed = own != runs.end();
    SetPage("isListed", isListed);
    Part("RankingSortTxt")->SetText(std::to_string(own - runs.begin() + 1));
    Part("PlayerRecordTxt")
        ->SetText(Utilities::GetTimeTxt(isListed ? static_cast<std::int32_t>(own->Score) : 0));
    PlayerNames::Show(*Part<Kui::TextField>("PlayerNameTxt"), self.name, self.nameColorId);
    Part<CharacterHeader>("playerIcon")->ShowFace(self);
}

void TimeBoardPage::ShowRun(const RankedPlayer& run, Kui::Component& row, int index) {
    constexpr int kMedals = 3;
    row.Controller("ShowRankIndex")->Select(std::min(index, kMedals));
    row.Child("RankIndexTxt")->SetText(std::to_string(index + 1));
    row.Controller("isSelf")->Select(Utilities::IsSelf(run.Player->uuid));
    ShowWho(run, row);
    OnTap(row.Child("playBtn"), [this] { Challenged(); });
}

}  // namespace Quen
