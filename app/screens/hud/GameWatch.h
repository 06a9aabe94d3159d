#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// For those who only look on: the next runner, and the way out.
class GameWatch : public BaseHUDComp {
public:
    GameWatch() : BaseHUDComp("GameWatch") {}

    void Init() override;
    void Refresh() override;

private:
    // Of those who still run; the first one follows the last.
    void OnNexeClick();

    int watchIndex_ = -1;
};

}  // namespace Quen
