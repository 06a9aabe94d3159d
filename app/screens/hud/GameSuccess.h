#pragma once

#include "app/screens/hud/EffectHUDComp.h"

namespace Quen {

// Says that the player has passed. Hides itself after three seconds.
class GameSuccess : public EffectHUDComp {
public:
    GameSuccess() : EffectHUDComp("GameSuccess", "fullscreen_bg_leftGraph", "gamesuccess") {}

    void Refresh() override;
};

}  // namespace Quen
