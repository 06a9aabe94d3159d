#pragma once

#include "app/screens/hud/EffectHUDComp.h"

namespace Quen {

// Says that the round has ended for everybody.
class GameRoundOver : public EffectHUDComp {
public:
    GameRoundOver() : EffectHUDComp("GameRoundOver", "fullscreen_bg_effectGraph", "roundover") {}

    void Refresh() override { PlayEffect(); }
};

}  // namespace Quen
