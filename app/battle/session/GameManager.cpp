#include "app/battle/session/GameManager.h"

#include <algorithm>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/FightController.h"
#include "app/battle/session/DigitId.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/UIManager.h"
#include "client/data/GameDataManager.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "protocol/messages/team/GameTeams.schema.h"

namespace Quen {

using Fight::FightBase;
using Kavra::Client::EventConstants;

namespace {

// All in seconds.
constexpr double kResult = 2;
constexpr double kFace = 3;  // until one has seen his face, while others still run
constexpr float kFinish = 2.5f;
constexpr float kWeakOut = 8;
constexpr float kWeakOutNeeds = 4;
constexpr float kCountDown = 0.5f;

// Nobody sees stands behind the last round.
constexpr int kLastRound = 2;

double Now() {
    return Engine::Application::Current().Loop().RealSeconds();
}

bool IsCuringMode() {
    const auto& client = GameGlobal::Client();
    return client && client->GameDataModule->IsCuringMode();
}

// The first of several, so that everybody sees the same one; 0 without a room. The seat of honour is another
// thing, which rules give.
int FindBestDressed() {
    const auto& client = GameGlobal::Client();
    const auto room = client ? client->GameDataModule->GameMatchRoom : nullptr;
    if (!room || !room->GameMembers || room->GameMembers->Count() == 0) return 0;
    const auto value = [](const auto& member) {
        const auto& avatar = member->Role->Avatar;
        return avatar && avatar->avatar
                   ? Kavra::Data::GameDataManager::Instance().GetAvatarValue(*avatar->avatar)
                   : 0;
    };
    const auto best = std::ranges::max_element(*room->GameMembers, {}, value);
    return ToDigitId((*best)->Role->digitID).value_or(0);
}

// The frame stays in its round until the first player data of the next one arrive.
bool IsPlayed(int round) {
    const Lockstep::Game* const game = FightBase::Game();
    return game != nullptr && game->VerifiedFrame()->IsRoundOver() &&
           game->VerifiedFrame()->OwnConfig().Round() == round;
}

}  // namespace

void GameManager::Init() {
    client_.Follow([this](Kavra::Client::KavraClient&) { Reset(); });
    client_.Register<&GameManager::OnMultiGameOver>(EventConstants::OnMultiGameOver, this);
}

void GameManager::Reset() {
    CurGroundCount = 0;
    ResetResultTime();
    isShowCountDown_ = false;
    isShowedBestDecoration_ = false;
    isOver_ = false;
    isWeakOut_ = false;
    weakOut_.Dispose();
}

void GameManager::ShowRoundResult(bool isSuccess) {
    if (showGroundResultTime_ > 0) return;
    showGroundResultTime_ = Now();
    GameGlobal::Fire(isSuccess ? EventConstants::OnGameSuccess : EventConstants::OnGameWeedOut);
}

bool GameManager::HasSeenResult(double seconds) const {
    return showGroundResultTime_ > 0 && Now() - showGroundResultTime_ >= seconds;
}

// ---- In each frame

void GameManager::Update() {
    weakOut_.Update(Engine::Application::Current().Loop().FrameSeconds());

    MatchManager& match = MatchManager::Instance();
    const EGameplayState state = FightBase::FightState();
    const float clock = FightBase::FightStateTime().ToFloat();
    const Fight::FightController* const controller = FightBase::FightCtrl();
    const bool isRunner = controller != nullptr && controller->IsJoin();

    if (!match.IsSignle() && state == EGameplayState::InProgress && isRunner && HasSeenResult(kFace))
        SetState(Game_State::Game_Watch);
    if (state == EGameplayState::Waiting) WaitForStart(clock);
    if (state == EGameplayState::Finished && !isOver_ && (!isRunner || HasSeenResult(kResult)) &&
        clock > kFinish) {
        isOver_ = true;
        GameGlobal::Fire(EventConstants::OnGameRoundOver);
    }
    if (state == EGameplayState::None) EndRound(clock);

    if (match.IsFinishLoadSence && state == EGameplayState::Waiting &&
        clock > static_cast<float>(match.RandomWaiting) && controller != nullptr) {
        match.IsFinishLoadSence = false;
        SetState(Game_State::Play_Free_Camera);
    }
    TellChange(state);
}

void GameManager::WaitForStart(float clock) {
    const MatchManager& match = MatchManager::Instance();
    const float waiting = match.RuntimeConfig().WaitingTime.ToFloat();
    if (!isShowCountDown_ && clock > waiting - kCountDown) {
        isShowCountDown_ = true;
        SetState(Game_State::Count_Down);
    } else if (!match.IsSignle() && CurGroundCount == 0 && !isShowedBestDecoration_ &&
               clock > waiting - static_cast<float>(match.BestShowTime)) {
        isShowedBestDecoration_ = true;
        SetState(Game_State::Show_Best_Decoration);
    }
}

// Whoever comes back late may have missed the finish. He goes on with all others.
void GameManager::EndRound(float clock) {
    if (!isOver_) {
        if (!IsPlayed(CurGroundCount)) return;
        isOver_ = true;
        GameGlobal::Fire(EventConstants::OnGameRoundOver);
    }
    if (ShowWeakOut(clock)) return;
    OnGameRoundOver();
    GameGlobal::Fire(MatchManager::Instance().IsSignle() ? EventConstants::OnLocalGameOver
                                                         : EventConstants::OnMultiGameOver);
    isOver_ = false;
    isShowCountDown_ = false;
}

bool GameManager::ShowWeakOut(float clock) {
    if (MatchManager::Instance().IsSignle() || CurGroundCount == kLastRound || IsCuringMode()) return false;
    if (clock < kWeakOut) {
        // The scene may still load for somebody who has just come back.
        if (weakOut_.IsReady() && clock < kWeakOut - kWeakOutNeeds) SetState(Game_State::Out_Show);
        if (!isWeakOut_) GameGlobal::Fire(EventConstants::OnGameWeedOutTransition);
        isWeakOut_ = true;
        isShowCountDown_ = false;
        return true;
    }
    isWeakOut_ = false;
    weakOut_.Clear(CurGroundCount + 1 < kLastRound);
    return false;
}

void GameManager::TellChange(EGameplayState state) {
    if (state == lastGamestate_) return;
    lastGamestate_ = state;
    if (state == EGameplayState::InProgress && !isShowCountDown_) {
        isShowCountDown_ = true;
        SetState(Game_State::Count_Down);
    }
    Fight::FightController* const controller = FightBase::FightCtrl();
    if (controller != nullptr && state == EGameplayState::InProgress)
        controller->Camera.RefreshCameraWhenStartRace();
}

void GameManager::OnGameRoundOver() {
    Log().Info("game Over");
    const bool isCuring = IsCuringMode();
    MatchManager::Instance().OnRoundOver();
    if (!isCuring) ++CurGroundCount;
}

void GameManager::OnMultiGameOver() {
    if (!IsCuringMode()) MatchManager::Instance().StartMultiGame();
}

// ---- What is shown

void GameManager::SetState(Game_State state) {
    const MatchManager& match = MatchManager::Instance();
    Fight::FightController* const controller = FightBase::FightCtrl();
    switch (state) {
        case Game_State::Play_Free_Camera:
            if (controller != nullptr) controller->Camera.PlayFreeCamera();
            if (match.IsSignle()) {
                for (const UITag tag : {UITag::TimingRace, UITag::TimeingRaceAccounts, UITag::StoryMode})
                    UIManager::Instance().CloseIfOpen(tag);
            } else {
                Log().Info("发送关闭随机地图");
                GameGlobal::Fire(EventConstants::OnCloseRandomMap);
            }
            return GameGlobal::Fire(EventConstants::OnEnterBattle);
        case Game_State::Count_Down:
            if (!match.IsSignle() && CurGroundCount == 0 && controller != nullptr)
                controller->Camera.StopLookAtPlayer();
            return GameGlobal::Fire(EventConstants::OnGameStartCount);
        case Game_State::Show_Best_Decoration:
            if (controller != nullptr) {
                controller->Camera.StopFreeCameraImmediately();
                controller->Camera.LookAtPlayer(FindBestDressed());
            }
            return GameGlobal::Fire(EventConstants::OnDressUp);
        case Game_State::Game_Watch:
            return GameGlobal::Fire(EventConstants::OnGameWatch);
        case Game_State::Out_Show:
            return weakOut_.Start();
        case Game_State::Camera_Effect:
            return;
    }
}

}  // namespace Quen
