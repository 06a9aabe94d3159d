#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// What the player touches in a race, and what he has to know of it.
class Gameoperate : public BaseHUDComp {
public:
    Gameoperate() : BaseHUDComp("GameOperate") {}

    // For who runs, and for who only looks on.
    void ShowAll() { Show(); }
    void ShowWatch() { Show(); }
};

}  // namespace Quen
