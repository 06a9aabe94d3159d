#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// For those who only look on: the next runner, and the way out. Once the watched one has passed and is gone,
// the next one follows by itself.
class GameWatch : public BaseHUDComp {
public:
    GameWatch() : BaseHUDComp("GameWatch") {}

    void Init() override;
    void Refresh() override;
    void OnUpdate(float seconds) override;

private:
    // Of those who still run; the first one follows the last.
    void OnNexeClick();

    int watchIndex_ = -1;
    float gone_ = 0;  // seconds since the watched one has stopped running
};

}  // namespace Quen
