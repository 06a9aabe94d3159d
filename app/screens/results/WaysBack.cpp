#include "app/screens/results/WaysBack.h"

#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/ClubWndArgs.h"
#include "app/ui/OrganizeRoomArgs.h"
#include "app/ui/UIManager.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameTeamModule.h"

namespace Quen {

using Kavra::Data::Info::GameMode;
using Kavra::Data::Info::PlayerNumMode;
using Varnis::MakeRef;

namespace {

void OpenContest() {
    UIManager::Instance().OpenUI(UITag::Club, MakeRef<ClubWndArgs>(ClubWndArgs::ClubWndOpenType::ClubMatch));
}

}  // namespace

void LeaveBattle() {
    GameGlobal::Fire(Kavra::Client::EventConstants::OnPlayerActiveExit);
    OpenResults();
}

void OpenResults() {
    const bool isRanked = GameGlobal::GameDataModule()->GameMode == GameMode::RANK;
    UIManager::Instance().OpenUI(isRanked ? UITag::GameAccounts : UITag::GameMultiCommonSuccess);
}

void OpenSelection() {
    UIManager& windows = UIManager::Instance();
    const auto& game = *GameGlobal::GameDataModule();
    if (game.IsPrixGameMode()) return windows.OpenUI(UITag::PrixGame);
    const bool isAlone = game.PlayerNumMode == PlayerNumMode::SINGLE;
    switch (game.GameMode) {
        case GameMode::RANK:
            return isAlone ? windows.OpenUI(UITag::RankingRace) : OpenTeamRoom();
        case GameMode::REST:
            return isAlone ? windows.OpenUI(UITag::RaceMode) : OpenTeamRoom();
        case GameMode::CURLING:
            return isAlone ? windows.OpenUI(UITag::SimulationTraining) : OpenTeamRoom();
        case GameMode::CLUB:
        case GameMode::CLUBCURLING:
            return isAlone ? OpenContest() : OpenTeamRoom();
        default:
            return;
    }
}

void OpenTeamRoom() {
    const auto& client = GameGlobal::Client();
    const GameMode mode = client->GameDataModule->GameMode;
    const bool isForClub = mode == GameMode::CLUB || mode == GameMode::CLUBCURLING;
    // Who has left his club during the race is not in its room any more.
    if (isForClub && !client->GameTeamModule->GameTeam()) return OpenContest();
    UIManager::Instance().OpenUI(UITag::OrganizeRoom, MakeRef<OrganizeRoomArgs>(nullptr, false));
}

}  // namespace Quen
