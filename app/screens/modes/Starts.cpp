#include "app/screens/modes/Starts.h"

#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/OrganizeRoomArgs.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "client/modules/GameTeamModule.h"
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

// Ends a search for whose beginning nobody waits any more. A match that has begun closes all windows, and
// goes on.
struct Search {
    const Varnis::Ref<GameGlobal::KavraClient> Client = GameGlobal::Client();
    bool HasAnswer = false;

    ~Search() {
        if (!HasAnswer && Client == GameGlobal::Client() && !MatchManager::Instance().IsOn())
            static_cast<void>(Client->GameMatchModule->LeaveMatch());
    }
};

}  // namespace

Varnis::Task<bool> StartWnd::LookForMatch(GameMode mode) {
    return LookForMatch(mode, TeamFor(mode));
}

// Each cup has its own team template, by which the server knows the cup.
Varnis::Task<bool> StartWnd::LookForCupMatch(std::int32_t teamTemplate) {
    return LookForMatch(GameMode::PrixTimingGame, teamTemplate);
}

Varnis::Task<bool> StartWnd::LookForMatch(GameMode mode, std::int32_t teamTemplate) {
    GameGlobal::GameDataModule()->Choose(mode, PlayerNumMode::SINGLE, teamTemplate);
    if (!co_await InSearch(GameGlobal::Client()->GameTeamModule->CreateSingleGameTeam(teamTemplate)))
        co_return false;
    Search search;
    const bool hasBegun = co_await InSearch(GameGlobal::Client()->GameMatchModule->StartMultipleMatch());
    search.HasAnswer = true;
    co_return hasBegun;
}

void OpenRoomFor(GameMode mode) {
    GameGlobal::GameDataModule()->Choose(mode, PlayerNumMode::MULTIPLE, TeamFor(mode));
    UIManager::Instance().OpenUI(UITag::OrganizeRoom, Varnis::MakeRef<OrganizeRoomArgs>());
}

void EnterRoom(const Varnis::Text& teamId, GameMode mode, std::int32_t teamTemplate) {
    if (Utilities::IsUITagLock(Utilities::GetUIInfo(UITag::OrganizeRoom).TagName, true)) return;
    // `teamId` may belong to a window that CloseAll destroys.
    const auto args = Varnis::MakeRef<OrganizeRoomArgs>(teamId);
    UIManager::Instance().CloseAll(true);
    GameGlobal::GameDataModule()->Choose(mode, PlayerNumMode::MULTIPLE, teamTemplate);
    UIManager::Instance().OpenUI(UITag::OrganizeRoom, args);
}

}  // namespace Quen
