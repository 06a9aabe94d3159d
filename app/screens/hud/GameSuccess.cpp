#include "app/screens/hud/GameSuccess.h"

#include "app/battle/session/MatchManager.h"
#include "app/screens/hud/TeamScores.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

void GameSuccess::Refresh() {
    constexpr double kSeconds = 3;
    gComp->Controller("showTime")->Select(MatchManager::Instance().IsSignle());
    ShowFinalScore(*gComp);
    PlayEffect();
    Kui::Tweens& tweens = Kui::Root::Current().Tweens();
    tweens.StopAll(*gComp);
    tweens.Call(kSeconds, [this] { Hide(); }).SetTarget(gComp);
}

}  // namespace Quen
