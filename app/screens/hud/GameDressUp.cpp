#include "app/screens/hud/GameDressUp.h"

#include "framework/uikit/nodes/Root.h"

namespace Quen {

void GameDressUp::Refresh() {
    constexpr double kAnimTime = 0.5;
    const auto board = gComp->Child("blackBoard"), light = gComp->Child("light"),
               font = gComp->Child("lightFont");
    const auto show = [board, light, font](float share) {
        board->SetAlpha(share);
        light->SetScale({1, share});
        font->SetScale({share, 1});
    };
    show(0);
    Kui::Tweens& tweens = Kui::Root::Current().Tweens();
    tweens.StopAll(static_cast<Kui::Node*>(gComp.Get()));
    tweens.Start(0.0F, 1.0F, kAnimTime).SetTarget(gComp).OnStep(show);
}

}  // namespace Quen
