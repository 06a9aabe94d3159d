#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// For those who only look on: the next runner, and the way out.
class GameWatch : public BaseHUDComp {
public:
    GameWatch() : BaseHUDComp("GameWatch") {}
};

}  // namespace Quen
