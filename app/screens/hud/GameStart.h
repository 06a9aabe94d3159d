#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// Over the course, before a round: where one is, and what counts there.
class GameStart : public BaseHUDComp {
public:
    GameStart() : BaseHUDComp("GameStart") {}

    void Init() override;
    void Refresh() override;

private:
    void DoAnim() const;
};

}  // namespace Quen
