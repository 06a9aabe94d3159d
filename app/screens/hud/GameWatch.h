#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// For spectators: buttons to the next runner and out of the match. Two seconds after the watched runner has
// stopped running, the next one follows by itself.
class GameWatch : public BaseHUDComp {
public:
    GameWatch() : BaseHUDComp("GameWatch") {}

    void Init() override;
    void Refresh() override;
    void OnUpdate(float seconds) override;

private:
    // Shows the next of the players who still run; after the last one, the first.
    void OnNexeClick();

    int watchIndex_ = -1;
    float gone_ = 0;  // seconds since the watched runner has stopped running
};

}  // namespace Quen
