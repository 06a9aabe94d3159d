#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// Counts 3, 2, 1, Go, and then begins the race, or shows it to spectators. If the hub changes to another
// state before, nothing begins. If it is only shown again, for example when a window above it closes, the
// count goes on.
class GameCountDown : public BaseHUDComp {
public:
    GameCountDown() : BaseHUDComp("GameCountDown") {}

    void Init() override;
    void Refresh() override;
    void OnUpdate(float seconds) override;

private:
    enum class Step { None, Counts, Goes };

    void ShowPage(int page);
    void Go();

    float num_ = 0;
    int page_ = 0;
    Step step_ = Step::None;
};

}  // namespace Quen
