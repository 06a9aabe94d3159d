#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// The own race has ended well.
class GameSuccess : public BaseHUDComp {
public:
    GameSuccess() : BaseHUDComp("GameSuccess") {}
};

}  // namespace Quen
