#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// The own race has ended badly.
class GameWeedOut : public BaseHUDComp {
public:
    GameWeedOut() : BaseHUDComp("GameWeedOut") {}
};

}  // namespace Quen
