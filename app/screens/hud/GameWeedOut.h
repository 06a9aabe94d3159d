#pragma once

#include "app/screens/hud/EffectHUDComp.h"
#include "app/screens/hud/TeamScores.h"

namespace Quen {

// Says that the player is out.
class GameWeedOut : public EffectHUDComp {
public:
    GameWeedOut() : EffectHUDComp("GameWeedOut", "fullscreen_bg_teffectGraph", "gameweekout") {}

    void Refresh() override {
        ShowFinalScore(*gComp);
        PlayEffect();
    }
};

}  // namespace Quen
