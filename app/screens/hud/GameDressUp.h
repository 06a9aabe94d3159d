#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// Who is dressed best.
class GameDressUp : public BaseHUDComp {
public:
    GameDressUp() : BaseHUDComp("GameDressUp") {}

    // The light goes out, and a lamp on.
    void Refresh() override;
};

}  // namespace Quen
