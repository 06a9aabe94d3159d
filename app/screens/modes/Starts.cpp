#include "app/screens/modes/Starts.h"

#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/OrganizeRoomArgs.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

using Kavra::Data::Info::GameMode;
using Kavra::Data::Info::PlayerNumMode;
namespace Teams = Kavra::Data::Teams;

namespace {

std::int32_t TeamFor(GameMode mode) {
    switch (mode) {
        case GameMode::CURLING:
            return Teams::kCurling;
        case GameMode::CLUB:
            return Teams::kClubRace;
        case GameMode::CLUBCURLING:
            return Teams::kClubCurling;
        default:
            return Teams::kRace;
    }
}

void Choose(GameMode mode, PlayerNumMode players, std::int32_t teamTemplate) {
    const auto data = GameGlobal::GameDataModule();
    data->GameMode = mode;
    data->PlayerNumMode = players;
    data->CurrentTeamTemplateId = teamTemplate;
}

}  // namespace

Varnis::Task<bool> LookForMatch(GameMode mode) {
    Choose(mode, PlayerNumMode::SINGLE, TeamFor(mode));
    return GameGlobal::Client()->GameMatchModule->StartSingleMatch(TeamFor(mode));
}

// Each cup has its own team template, by which the server knows the cup.
Varnis::Task<bool> LookForCupMatch(std::int32_t teamTemplate) {
    Choose(GameMode::PrixTimingGame, PlayerNumMode::SINGLE, teamTemplate);
    return GameGlobal::Client()->GameMatchModule->StartSingleMatch(teamTemplate);
}

void OpenRoomFor(GameMode mode) {
    Choose(mode, PlayerNumMode::MULTIPLE, TeamFor(mode));
    UIManager::Instance().OpenUI(UITag::OrganizeRoom, Varnis::MakeRef<OrganizeRoomArgs>());
}

void EnterRoom(const Varnis::Text& teamId, GameMode mode, std::int32_t teamTemplate) {
    if (Utilities::IsUITagLock(Utilities::GetUIInfo(UITag::OrganizeRoom).TagName, true)) return;
    // `teamId` may belong to a window that CloseAll destroys.
    const auto args = Varnis::MakeRef<OrganizeRoomArgs>(teamId);
    UIManager::Instance().CloseAll(true);
    Choose(mode, PlayerNumMode::MULTIPLE, teamTemplate);
    UIManager::Instance().OpenUI(UITag::OrganizeRoom, args);
}

}  // namespace Quen
