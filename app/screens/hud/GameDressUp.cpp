#include "app/screens/hud/GameDressUp.h"

#include "app/screens/hud/ScreenPlaces.h"

namespace Quen {

void GameDressUp::Refresh() {
    constexpr double kAnimTime = 0.5;
    // The figure stands in the middle of the screen, which is not the middle of the hub when there is a
    // notch.
    const auto hub = gComp->Parent();
    const float middle = FromScreen(*hub, Kui::Root::Current().Size() / 2).X;
    gComp->SetPosition({middle - hub->Size().X / 2, gComp->Position().Y});
    const auto board = gComp->Child("blackBoard"), light = gComp->Child("light"),
               font = gComp->Child("lightFont");
    const auto show = [board, light, font](float share) {
        board->SetAlpha(share);
        light->SetScale({1, share});
        font->SetScale({share, 1});
    };
    show(0);
    Kui::Tweens& tweens = Kui::Root::Current().Tweens();
    tweens.StopAll(*gComp);
    tweens.Start(0.0F, 1.0F, kAnimTime).SetTarget(gComp).OnStep(show);
}

}  // namespace Quen
