#pragma once

#include <cstdint>

namespace Kavra::Client {

// The events of the client. Plain numbers, since battles raise events that they only know by number. Nobody
// raises or hears those that are marked as unused; they only keep their numbers from being given to others.
struct EventConstants {
    enum : std::int32_t {
        Event_ErrorMessage = 0,
        TriggerOnEnterAccelerationBands = 13,  // unused
        OnEnterBattle = 29,
        OnExitBattle,
        OnTeamUpdate,
        OnEnterMatch,
        OnMatchSuccess,      // unused
        OnCreateDetsimRoom,  // unused
        OnGameStartCount,
        OnGameOperate,
        OnGameWeedOut,
        OnGameRoundOver,
        OnLocalGameOver,
        OnPlayerActiveExit,
        OnGetRoomMemberCount,  // unused
        OnLeaveMatch,
        OnDressUp,
        OnGameSuccess,
        OnCloseRandomMap,
        OnSingleGameRestart,  // unused
        OnRoomChat,
        OnCreateRoomChatContent,  // unused
        OnMultiGameOver,
        OnGameWatch,
        OnGameWeedOutTransition,
        OnInvite,
        OnHideHUDMenu,  // unused
        OnShowHUDMenu,  // unused
        OnUpdateFriend,
        OnRedPointUpdate,
        OnReconnectSuccess,
        OnGameDisconnected,
        OnMatchFail,
        OnStoryOperaSkip,
        OnStoryGameOver,
        OnCommonRewardWndClose,
        OnGameTeamUpdate,
        OnGameTeamStartMatch,
        OnGameMatchRoomUpdate,
        OnGameMatchRoomStartGame,
        OnGameMatchRoomCreateDetsimRoom,
        OnGameMatchRoomTimeUpStopMatch,
        OnStoryGameCondCompleted,
        OnFightGuideAdd,
        OnFightGuideRemove,
        OnFightGuideComplete,
        OnGameMatchRoomWaitingDetsim,
        OnShopSuccess = 100,
        OnChatChange,      // brings an argument
        OnRaceInfoUpdate,  // score, races or times; also when a season may have begun
        FpsStatusChange = 110,
    };
};
static_assert(EventConstants::OnGameMatchRoomWaitingDetsim == 73);

}  // namespace Kavra::Client
