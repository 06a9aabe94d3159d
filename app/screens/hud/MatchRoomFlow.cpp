#include "app/screens/hud/MatchRoomFlow.h"

#include <algorithm>
#include <utility>

#include "app/battle/session/BattleWay.h"
#include "app/battle/session/EnterBattle.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/results/WaysBack.h"
#include "app/ui/InvitePopArgs.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "client/modules/GameTeamModule.h"
#include "client/modules/InviteModule.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::Info::GameTeamState;
using Kavra::Data::Info::PlayerNumMode;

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
    client_.Register<&MatchRoomFlow::OnGameDisconnected>(EventConstants::OnGameDisconnected, this);
    client_.Register<&MatchRoomFlow::OnReconnectSuccess>(EventConstants::OnReconnectSuccess, this);
}

// One window for each inviting room, and none during a race, or from who was refused.
void MatchRoomFlow::OnInvite() {
    const auto& invitations = *GameGlobal::Client()->InviteModule;
    const auto& invitation = invitations.InviteInfo;
    const auto isSame = [&](const auto& wnd) {
        const auto shown = wnd->args.template As<InvitePopArgs>();
        return shown && shown->Invitation && shown->Invitation->TeamId == invitation->TeamId;
    };
    if (MatchManager::Instance().IsOn() ||
        invitations.IsRefused(*invitation, Engine::Application::Current().Loop().RealSeconds()) ||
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

// Without a match room, the search for a match has ended. This event can also come late, when the player is
// in other windows already.
void MatchRoomFlow::OnGameMatchRoomUpdate() {
    if (GameGlobal::GameDataModule()->GameMatchRoom) return;
    if (UIManager::Instance().CloseIfOpen(UITag::Match)) OpenSelection();
}

void MatchRoomFlow::OnGameMatchRoomStartGame() {
    static_cast<void>(JoinBattle());
}

void MatchRoomFlow::OnGameMatchRoomCreateDetsimRoom() {
    static_cast<void>(CreateBattle());
}

void MatchRoomFlow::OnGameMatchRoomTimeUpStopMatch() {
    // There were enough players, but the match could not be entered.
    const bool isFound = BattleWay::Instance().IsIn({BattlePhase::Entering, BattlePhase::CutOff});
    if (isFound) MatchManager::Instance().End(BattleEnd::Called);
    OnGameMatchRoomUpdate();
    FloatingTipsManager::Instance().Fire(isFound ? "加入房间失败" : "玩家不足，请稍后再匹配");
}

void MatchRoomFlow::OnGameDisconnected() {
    const auto& team = GameGlobal::Client()->GameTeamModule->GameTeam();
    const UIManager& windows = UIManager::Instance();
    const bool waits = windows.GetUI(UITag::OrganizeRoom) || windows.GetUI(UITag::Match);
    waitedWith_ = waits && team ? team->Teamid : Varnis::Text();
}

// The server keeps the player's place for a minute. By now his client may have opened another team for him.
void MatchRoomFlow::OnReconnectSuccess() {
    const auto& team = GameGlobal::Client()->GameTeamModule->GameTeam();
    const Varnis::Text waited = std::exchange(waitedWith_, {});
    if (!waited.IsNullOrEmpty() && (!team || team->Teamid != waited))
        FloatingTipsManager::Instance().Fire("match_place_lost");
    // A search may have begun or ended while the line was dead.
    const bool isSearching = team && team->GameTeamState == GameTeamState::MATCH;
    if (UIManager::Instance().GetUI(UITag::Match)) {
        // Whoever asks without waiting is told once more that it has ended.
        if (!isSearching) static_cast<void>(GameGlobal::Client()->GameMatchModule->LeaveMatch());
    } else if (isSearching && team->PlayerNumMode == PlayerNumMode::SINGLE &&
               BattleWay::Instance().IsIn({BattlePhase::Home})) {
        // Friends come there by their room.
        UIManager::Instance().OpenUI(UITag::Match);
    }
}

}  // namespace Quen
