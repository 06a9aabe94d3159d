#include "app/screens/hud/GameCountDown.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/view/FightController.h"
#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

using Kavra::Client::EventConstants;

namespace {

// By the page of "showCount".
constexpr std::array kSounds = {"CountDownGo", "CountDown1", "CountDown2", "CountDown3"};

}  // namespace

void GameCountDown::Init() {
    for (const char* const sound : kSounds) AudioMixerManager::Instance().Prepare(sound);
}

void GameCountDown::Refresh() {
    gComp->Transition("Round")->Play({.Times = Kui::Transition::Endless});
    if (step_ != Step::None) return;
    step_ = Step::Counts;
    num_ = 4;
    page_ = 4;
    ShowPage(3);
}

void GameCountDown::OnUpdate(float seconds) {
    if (!IsVisible()) {
        if (step_ == Step::Goes) Kui::Root::Current().Tweens().StopAll(*gComp);
        step_ = Step::None;
    }
    if (step_ != Step::Counts) return;
    num_ -= seconds;
    const int page = std::max(static_cast<int>(std::floor(num_)), 0);
    ShowPage(page);
    if (page == 0) Go();
}

void GameCountDown::ShowPage(int page) {
    if (std::exchange(page_, page) == page) return;
    gComp->Controller("showCount")->Select(page);
    AudioMixerManager::Instance().PlayActiveEffectAudio(kSounds.at(static_cast<std::size_t>(page)));
}

void GameCountDown::Go() {
    constexpr double kSeconds = 0.5;
    step_ = Step::Goes;
    Kui::Root::Current()
        .Tweens()
        .Start(1.0F, 2.0F, kSeconds)
        .SetEase(Kui::Ease::Linear)
        .SetTarget(gComp)
        .OnStep([image = gComp->Child("goImg")](float scale) { image->SetScale(Kui::Vector2(scale)); })
        .OnEnd([this] {
            step_ = Step::None;
            // The battle may have ended in this very frame.
            if (!IsVisible()) return;
            Hide();
            const Fight::FightController* const fight = Fight::FightBase::FightCtrl();
            GameGlobal::Fire(fight != nullptr && fight->IsJoin() ? EventConstants::OnGameOperate
                                                                 : EventConstants::OnGameWatch);
        });
}

}  // namespace Quen
