#include "app/screens/hud/MatchRoomFlow.h"

#include "app/battle/session/EnterBattle.h"
#include "app/core/GameGlobal.h"
#include "app/screens/results/WaysBack.h"
#include "app/ui/InvitePopArgs.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameTeamModule.h"

namespace Quen {

using Kavra::Client::EventConstants;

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
    UIManager::Instance().OpenUI(UITag::InvitePop, Varnis::MakeRef<InvitePopArgs>());
}

void MatchRoomFlow::OnGameTeamStartMatch() {
    const auto& client = GameGlobal::Client();
    const auto& team = client->GameTeamModule->GameTeam();
    const auto leader = team ? team->GetLeader() : nullptr;
    if (!leader) return;
    if (leader->Role->uuid != client->CharacterModule->GetRoleId())
        static_cast<void>(client->GameTeamModule->GameTeamPrepare(true));
    if (client->GameDataModule->IsCuringMode()) return;
    UIManager::Instance().CloseIfOpen(UITag::OrganizeRoom);
    UIManager::Instance().OpenUI(UITag::Match);
}

// Whoever waits for a match no longer has a room. It also arrives late, when he has long been elsewhere.
void MatchRoomFlow::OnGameMatchRoomUpdate() {
    const auto& game = *GameGlobal::GameDataModule();
    if (game.GameMatchRoom) return;
    UIManager& windows = UIManager::Instance();
    const bool hasWaited =
        windows.CloseIfOpen(UITag::Match) || (game.IsCuringMode() && windows.GetUI(UITag::OrganizeRoom));
    if (hasWaited) OpenSelection();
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
