#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// 3, 2, 1, and off. Its end begins the race, or watching.
class GameCountDown : public BaseHUDComp {
public:
    GameCountDown() : BaseHUDComp("GameCountDown") {}
};

}  // namespace Quen
