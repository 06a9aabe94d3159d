#pragma once

#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// The name and the rules of a course, shown before the round while the camera flies over it.
class GameStart : public BaseHUDComp {
public:
    GameStart() : BaseHUDComp("GameStart") {}

    void Init() override;
    void Refresh() override;

private:
    void DoAnim() const;
};

}  // namespace Quen
