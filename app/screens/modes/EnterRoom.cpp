#include "app/screens/modes/EnterRoom.h"

#include "app/core/GameGlobal.h"
#include "app/ui/OrganizeRoomArgs.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"

namespace Quen {

void EnterRoom(const Varnis::Text& teamId, Kavra::Data::Info::GameMode mode, std::int32_t teamTemplate) {
    if (Utilities::IsUITagLock(Utilities::GetUIInfo(UITag::OrganizeRoom).TagName, true)) return;
    // What names the room may go with a window.
    const auto args = Varnis::MakeRef<OrganizeRoomArgs>(teamId);
    UIManager::Instance().CloseAll(true);
    const auto data = GameGlobal::GameDataModule();
    data->GameMode = mode;
    data->PlayerNumMode = Kavra::Data::Info::PlayerNumMode::MULTIPLE;
    data->CurrentTeamTemplateId = teamTemplate;
    UIManager::Instance().OpenUI(UITag::OrganizeRoom, args);
}

}  // namespace Quen
