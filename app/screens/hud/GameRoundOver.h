#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// The round has ended for all.
class GameRoundOver : public BaseHUDComp {
public:
    GameRoundOver() : BaseHUDComp("GameRoundOver") {}
};

}  // namespace Quen
