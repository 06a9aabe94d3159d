#include "app/screens/hud/MatchRoomFlow.h"

#include <algorithm>

#include "app/battle/session/EnterBattle.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/screens/results/WaysBack.h"
#include "app/ui/InvitePopArgs.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameTeamModule.h"
#include "client/modules/InviteModule.h"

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

// One for each room, however often it calls, and none above a race.
void MatchRoomFlow::OnInvite() {
    const auto& invitation = GameGlobal::Client()->InviteModule->InviteInfo;
    const auto isSame = [&](const auto& wnd) {
        const auto shown = wnd->args.template As<InvitePopArgs>();
        return shown && shown->Invitation && shown->Invitation->TeamId == invitation->TeamId;
    };
    if (MatchManager::Instance().IsOn() ||
        !Kavra::Data::GameDataManager::Instance().CanTeamPlay(invitation->GameTeamTemplateId,
                                                              invitation->GameMode) ||
        std::ranges::any_of(UIManager::Instance().OpenWindows(), isSame))
        return;
    const auto args = Varnis::MakeRef<InvitePopArgs>();
    args->Invitation = invitation;
    UIManager::Instance().OpenUI(UITag::InvitePop, args);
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
