#pragma once

#include "app/screens/hud/EffectHUDComp.h"

namespace Quen {

// The own race has ended well. It goes by itself.
class GameSuccess : public EffectHUDComp {
public:
    GameSuccess() : EffectHUDComp("GameSuccess", "fullscreen_bg_leftGraph", "gamesuccess") {}

    void Refresh() override;
};

}  // namespace Quen
