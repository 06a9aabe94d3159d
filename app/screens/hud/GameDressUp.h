#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// Who is dressed best.
class GameDressUp : public BaseHUDComp {
public:
    GameDressUp() : BaseHUDComp("GameDressUp") {}
};

}  // namespace Quen
