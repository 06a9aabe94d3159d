#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// The names above all heads.
class GamePlayerName : public BaseHUDComp {
public:
    GamePlayerName() : BaseHUDComp("GamePlayerName") {}

    // On the stands, between two rounds.
    void OnWeedOutShow() { Show(); }
};

}  // namespace Quen
