#include "app/screens/hud/LeaveBattle.h"

#include "app/core/GameGlobal.h"
#include "app/ui/UIManager.h"
#include "client/modules/GameDataModule.h"

namespace Quen {

void LeaveBattle() {
    using Kavra::Data::Info::GameMode;
    GameGlobal::Fire(Kavra::Client::EventConstants::OnPlayerActiveExit);
    const bool isRanked = GameGlobal::Client()->GameDataModule->GameMode == GameMode::RANK;
    UIManager::Instance().OpenUI(isRanked ? UITag::GameAccounts : UITag::GameMultiCommonSuccess);
}

}  // namespace Quen
