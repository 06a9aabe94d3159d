#include "app/screens/hud/MatchRoomFlow.h"

#include "app/battle/session/EnterBattle.h"
#include "app/core/GameGlobal.h"
#include "app/ui/ClubWndArgs.h"
#include "app/ui/InvitePopArgs.h"
#include "app/ui/OrganizeRoomArgs.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameTeamModule.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::Info::GameMode;
using Kavra::Data::Info::PlayerNumMode;
using Varnis::MakeRef;

namespace {

bool IsOpen(UITag tag) {
    return static_cast<bool>(UIManager::Instance().GetUI(tag));
}

void OpenRoom() {
    UIManager::Instance().OpenUI(UITag::OrganizeRoom, MakeRef<OrganizeRoomArgs>(nullptr, false));
}

// Where the player came from when he began to look for a match.
void OpenSelection(const Kavra::Client::Modules::GameDataModule& game) {
    UIManager& windows = UIManager::Instance();
    if (game.IsPrixGameMode()) return windows.OpenUI(UITag::PrixGame);
    const bool isAlone = game.PlayerNumMode == PlayerNumMode::SINGLE;
    switch (game.GameMode) {
        case GameMode::RANK:
            return isAlone ? windows.OpenUI(UITag::RankingRace) : OpenRoom();
        case GameMode::REST:
            return isAlone ? windows.OpenUI(UITag::RaceMode) : OpenRoom();
        case GameMode::CURLING:
            return isAlone ? windows.OpenUI(UITag::SimulationTraining) : OpenRoom();
        case GameMode::CLUB:
        case GameMode::CLUBCURLING:
            if (!isAlone) return OpenRoom();
            return windows.OpenUI(UITag::Club, MakeRef<ClubWndArgs>(ClubWndArgs::ClubWndOpenType::ClubMatch));
        default:
            return;
    }
}

}  // namespace

void MatchRoomFlow::Register() {
    client_.Register<&MatchRoomFlow::OnInvite>(EventConstants::OnInvite, this);
    client_.Register<&MatchRoomFlow::OnGameTeamStartMatch>(EventConstants::OnGameTeamStartMatch, this);
    client_.Register<&MatchRoomFlow::OnGameMatchRoomUpdate>(EventConstants::OnGameMatchRoomUpdate, this);
    client_.Register<&MatchRoomFlow::OnGameMatchRoomStartGame>(EventConstants::OnGameMatchRoomStartGame,
                                                               this);
    client_.Register<&MatchRoomFlow::OnGameMatchRoomCreateDetsimRoom>(
        EventConstants::OnGameMatchRoomCreateDetsimRoom, this);
    client_.Register<&MatchRoomFlow::OnGameMatchRoomTimeUpStopMatch>(
        EventConstants::OnGameMatchRoomTimeUpStopMatch, this);
}

void MatchRoomFlow::OnInvite() {
    UIManager::Instance().OpenUI(UITag::InvitePop, MakeRef<InvitePopArgs>());
}

void MatchRoomFlow::OnGameTeamStartMatch() {
    const auto& client = GameGlobal::Client();
    const auto& team = client->GameTeamModule->GameTeam();
    const auto leader = team ? team->GetLeader() : nullptr;
    if (!leader) return;
    if (leader->Role->uuid != client->CharacterModule->GetRoleId())
        static_cast<void>(client->GameTeamModule->GameTeamPrepare(true));
    if (client->GameDataModule->IsCuringMode()) return;
    // To close a window that is not open would close all others.
    if (IsOpen(UITag::OrganizeRoom)) UIManager::Instance().CloseUI(UITag::OrganizeRoom);
    UIManager::Instance().OpenUI(UITag::Match);
}

// Whoever waits for a match no longer has a room. It also arrives late, when he has long been elsewhere.
void MatchRoomFlow::OnGameMatchRoomUpdate() {
    const auto& game = *GameGlobal::Client()->GameDataModule;
    if (game.GameMatchRoom) return;
    if (IsOpen(UITag::Match))
        UIManager::Instance().CloseUI(UITag::Match);
    else if (!game.IsCuringMode() || !IsOpen(UITag::OrganizeRoom))
        return;
    OpenSelection(game);
}

void MatchRoomFlow::OnGameMatchRoomStartGame() {
    static_cast<void>(JoinBattle());
}

void MatchRoomFlow::OnGameMatchRoomCreateDetsimRoom() {
    static_cast<void>(CreateBattle());
}

void MatchRoomFlow::OnGameMatchRoomTimeUpStopMatch() {
    OnGameMatchRoomUpdate();
    FloatingTipsManager::Instance().Fire("玩家不足，请稍后再匹配");
}

}  // namespace Quen
