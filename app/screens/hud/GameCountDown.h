#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// 3, 2, 1, and off. Its end begins the race, or watching. It ends with its state: once the hub shows
// something else, nothing comes of it. Shown again before that, as when a window above it closes, it goes on
// where it was.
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
