#include "app/screens/hud/StoryGoals.h"

#include <algorithm>

#include "app/battle/session/MatchManager.h"
#include "app/battle/session/StoryConditions.h"
#include "app/core/GameGlobal.h"
#include "client/modules/GameDataModule.h"
#include "framework/uikit/nodes/Root.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::GameDataManager;

namespace {

bool Contains(const std::vector<std::int32_t>& ids, std::int32_t id) {
    return std::ranges::find(ids, id) != ids.end();
}

}  // namespace

StoryGoals::StoryGoals(const Kui::Ref<Kui::List>& storyCondList) {
    conditions_.Begin(storyCondList,
                      [this](std::int32_t condId, Kui::Component& row) { ShowCondition(condId, row); });
    client_.Register<&StoryGoals::OnStoryGameOver>(EventConstants::OnStoryGameOver, this);
    client_.Register<&StoryGoals::OnStoryGameCondCompleted>(EventConstants::OnStoryGameCondCompleted, this);
}

void StoryGoals::Show() {
    const Ids ids = LevelConditions();
    const Ids& done = MatchManager::Instance().Solo.StoryCompletedCondList;
    if (ids == conditions_.Data() && done == storyCompleteCondId_) return;
    storyCompleteCondId_ = done;
    changeCompleteConId_.clear();
    isFirstUpdateStoryCond_ = true;
    conditions_.Fill(ids);
}

StoryGoals::Ids StoryGoals::LevelConditions() {
    const auto level =
        GameDataManager::Instance().GetStoryLevelPoint(MatchManager::Instance().Solo.StoryPointId);
    return level && level->RewardCond ? Ids(level->RewardCond->begin(), level->RewardCond->end()) : Ids();
}

void StoryGoals::OnStoryGameCondCompleted() {
    const Ids& done = MatchManager::Instance().Solo.StoryCompletedCondList;
    isFirstUpdateStoryCond_ = false;
    changeCompleteConId_.clear();
    std::ranges::copy_if(done, std::back_inserter(changeCompleteConId_),
                         [&](std::int32_t id) { return !Contains(storyCompleteCondId_, id); });
    const bool isChanged = done.size() != storyCompleteCondId_.size() || !changeCompleteConId_.empty();
    storyCompleteCondId_ = done;
    if (isChanged) conditions_.Fill(LevelConditions());
}

void StoryGoals::OnStoryGameOver() {
    if (GameGlobal::GameDataModule()->GameMode == Kavra::Data::Info::GameMode::STORY) conditions_.Fill({});
}

void StoryGoals::ShowCondition(std::int32_t condId, Kui::Component& row) {
    row.Child("infoTxt")->SetText(StoryConditions::TextOf(condId));
    const auto star = row.Child<Kui::Component>("starComp");
    const bool isDone = Contains(storyCompleteCondId_, condId);
    star->Controller("showClear")->Select(isDone ? 1 : 0);
    GraphEffect& effect = stars_[row.Number()];
    effect.Stop();
    if (isDone && Contains(changeCompleteConId_, condId)) {
        star->Transition("show")->Play();
        effect.Play(star->Child<Kui::Graph>("effectGraph"), "故事模式/加星/storyaddstar");
    }
    if (isFirstUpdateStoryCond_)
        ComeIn(conditions_.List()->IndexOfRow(row),
               Kui::Ref<Kui::Node>(row.shared_from_this()).As<Kui::Component>());
}

// The rows rise into their places one after another. The place is read in the first step, when the list has
// set it.
void StoryGoals::ComeIn(int index, const Kui::Ref<Kui::Component>& row) {
    constexpr float kWay = 60;
    row->SetAlpha(0);
    Kui::Tweens& tweens = Kui::Root::Current().Tweens();
    tweens.StopAll(*row);
    tweens.Start(1.0F, 0.0F, 0.7)
        .SetEase(Kui::Ease::CubicOut)
        .SetDelay(index * 0.08)
        .SetTarget(row)
        .OnStep([row, place = std::optional<Kui::Vector2>()](float left) mutable {
            if (!place) place = row->Position();
            row->SetPosition(*place + Kui::Vector2(0, kWay * left));
            row->SetAlpha(1 - left);
        });
}

}  // namespace Quen
