#pragma once

#include "app/battle/session/BattleWay.h"
#include "app/screens/hud/EffectHUDComp.h"
#include "app/screens/hud/TeamScores.h"

namespace Quen {

// Says that the player is out, or in a game that he plays alone, that the time is up.
class GameWeedOut : public EffectHUDComp {
public:
    GameWeedOut() : EffectHUDComp("GameWeedOut", "fullscreen_bg_teffectGraph", "gameweekout") {}

    void Refresh() override {
        gComp->Controller("showTime")->Select(BattleWay::Instance().IsAlone());
        ShowFinalScore(*gComp);
        PlayEffect();
    }
};

}  // namespace Quen
