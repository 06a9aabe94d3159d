#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// A spotlight on the runner with the best outfit, before the race.
class GameDressUp : public BaseHUDComp {
public:
    GameDressUp() : BaseHUDComp("GameDressUp") {}

    // Darkens the screen, and switches the spotlight on.
    void Refresh() override;
};

}  // namespace Quen
