#include "app/screens/hud/CourseName.h"

#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "client/modules/GameDataModule.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

std::string CourseName() {
    const auto& tables = Kavra::Data::GameDataManager::Instance();
    const auto data = GameGlobal::GameDataModule();
    if (data->GameMode == Kavra::Data::Info::GameMode::STORY)
        if (const auto place = tables.GetStoryLevelPoint(MatchManager::Instance().Solo.StoryPointId))
            return Lang(place->Name);
    const auto map = tables.GetMapTemplate(data->CurrentRoundData.CurrentMapId);
    return map ? Lang(map->Name) : "";
}

}  // namespace Quen
