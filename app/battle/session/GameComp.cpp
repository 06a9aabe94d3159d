#include "app/battle/session/GameComp.h"

#include "app/battle/session/GameManager.h"

namespace Quen {

void GameComp::OnUpdate() {
    GameManager::Instance().Update();
}

}  // namespace Quen
