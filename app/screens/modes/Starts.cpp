#include "app/screens/modes/Starts.h"

#include "app/core/GameGlobal.h"
#include "app/ui/OrganizeRoomArgs.h"
#include "app/ui/UIManager.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"

namespace Quen {

using Kavra::Data::Info::GameMode;
using Kavra::Data::Info::PlayerNumMode;

namespace {

// Rows of the sheet "Team".
constexpr std::int32_t kRacing = 1, kCurling = 2;

Kavra::Client::Modules::GameDataModule& Choose(GameMode mode, PlayerNumMode players) {
    auto& data = *GameGlobal::GameDataModule();
    data.GameMode = mode;
    data.PlayerNumMode = players;
    data.CurrentTeamTemplateId = mode == GameMode::CURLING ? kCurling : kRacing;
    return data;
}

}  // namespace

Varnis::Task<bool> LookForMatch(GameMode mode) {
    const auto& data = Choose(mode, PlayerNumMode::SINGLE);
    return GameGlobal::Client()->GameMatchModule->StartSingleMatch(data.CurrentTeamTemplateId);
}

void OpenRoomFor(GameMode mode) {
    Choose(mode, PlayerNumMode::MULTIPLE);
    UIManager::Instance().OpenUI(UITag::OrganizeRoom, Varnis::MakeRef<OrganizeRoomArgs>());
}

}  // namespace Quen
