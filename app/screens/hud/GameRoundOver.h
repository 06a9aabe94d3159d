#pragma once

#include "app/screens/hud/EffectHUDComp.h"

namespace Quen {

// The round has ended for all.
class GameRoundOver : public EffectHUDComp {
public:
    GameRoundOver() : EffectHUDComp("GameRoundOver", "fullscreen_bg_effectGraph", "roundover") {}

    void Refresh() override { PlayEffect(); }
};

}  // namespace Quen
