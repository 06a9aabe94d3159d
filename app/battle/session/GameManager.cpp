#include "app/battle/session/GameManager.h"

#include <algorithm>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/DigitId.h"
#include "app/battle/session/MatchManager.h"
#include "app/battle/view/FightController.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Fight::FightBase;
using Kavra::Client::EventConstants;
using Simulation::EGameplayState;
using Simulation::SpeechType;

namespace {

// All in seconds.
constexpr double kResult = 2;
// For the face of a player who has ended his race, while others still run: when he cheers, and when he is
// out.
constexpr double kCheer = 4.5, kFace = 3;
constexpr float kFinish = 2.5f;
constexpr float kWeakOut = 8;
constexpr float kWeakOutNeeds = 4;
constexpr float kCountDown = 0.5f;
// In this time MapRandomWnd shows the chosen course, and draws the curtain.
constexpr float kChosen = 2.7f;
constexpr float kLanding = 0.6f;  // for the camera to come back from its flight

// No stands are shown after this round. Rounds are counted from 0.
constexpr int kLastRound = 2;

bool IsCuringMode() {
    const auto& client = GameGlobal::Client();
    return client && client->GameDataModule->IsCuringMode();
}

// The user id of the player whose outfit is worth most; 0 without a room. Of equal ones the first counts, so
// that all clients show the same player. This is not the guest of honour (RuntimeConfig::vipId).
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

// Whether `round` is over. The frame stays in that round until the first player data of the next one arrive.
bool IsPlayed(int round) {
    const Lockstep::Game* const game = FightBase::Game();
    return game != nullptr && game->VerifiedFrame()->IsRoundOver() &&
           game->VerifiedFrame()->Config().Round() == round;
}

}  // namespace

void GameManager::Init() {
    way_.Changed.Add<&GameManager::Show>(this);
    client_.Register<&GameManager::OnMultiGameOver>(EventConstants::OnMultiGameOver, this);
}

// ---- In each frame

void GameManager::Update() {
    weakOut_.Update(Engine::Application::Current().Loop().FrameSeconds());
    // Before this phase there is no battle to follow.
    if (way_.Phase() < BattlePhase::Returning) return;
    if (const BattlePhase next = Follow(); next != way_.Phase()) way_.To(next);
    if (FightBase::FightState() == EGameplayState::None && way_.Phase() >= BattlePhase::RoundOver)
        EndRound(FightBase::FightStateTime().ToFloat());
}

BattlePhase GameManager::Follow() const {
    using enum BattlePhase;
    const BattlePhase now = way_.Phase();
    const MatchManager& match = MatchManager::Instance();
    const Fight::FightController* const course = FightBase::FightCtrl();
    const bool hasCourse = course != nullptr && course->Game() == FightBase::Game();
    const float clock = FightBase::FightStateTime().ToFloat();
    const auto inRace = [&] { return course->IsRunning() ? Race : Watching; };
    switch (FightBase::FightState()) {
        case EGameplayState::Waiting: {
            if (!hasCourse) return now;
            if (TimeTo(CountDown) < 0) return std::max(now, CountDown);
            if (ShowsBestDressed() && TimeTo(BestDressed) < 0) return std::max(now, BestDressed);
            if (now == Loading && !way_.IsAlone())
                return clock > static_cast<float>(match.RandomWaiting) - kChosen ? Chosen : now;
            if (now == Chosen && way_.Seconds() < kChosen) return now;
            return std::max(now, Flight);
        }
        case EGameplayState::Start:
            if (!hasCourse || now >= CountDown) return now;
            // A client that is late joins the countdown, or skips it when its time is over.
            return clock < kCountDown ? CountDown : inRace();
        case EGameplayState::InProgress:
            if (now == Passed || now == Out)
                return !way_.IsAlone() && way_.Seconds() >= (now == Passed ? kCheer : kFace) ? Watching : now;
            return hasCourse && now < Race ? inRace() : now;
        case EGameplayState::Finished: {
            const bool seesResult = (now == Passed || now == Out) && way_.Seconds() < kResult;
            const bool isOver = clock > kFinish && now != Race && !seesResult;
            return isOver ? std::max(now, RoundOver) : now;
        }
        case EGameplayState::None:
            // A client that returns late may have missed the state Finished. It goes on with all others.
            return now < RoundOver && IsPlayed(way_.Round()) ? RoundOver : now;
    }
    return now;
}

bool GameManager::ShowsBestDressed() const {
    return !way_.IsAlone() && way_.Round() == 0;
}

float GameManager::TimeTo(BattlePhase phase) const {
    const MatchManager& match = MatchManager::Instance();
    const float left = (match.RuntimeConfig().WaitingTime - FightBase::FightStateTime()).ToFloat();
    return left - (phase == BattlePhase::BestDressed ? static_cast<float>(match.BestShowTime) : kCountDown);
}

void GameManager::ShowRoundResult(bool isSuccess) {
    if (way_.IsIn({BattlePhase::CountDown, BattlePhase::Race}))
        way_.To(isSuccess ? BattlePhase::Passed : BattlePhase::Out);
}

void GameManager::EndRound(float clock) {
    const bool isAlone = way_.IsAlone(), isCuring = IsCuringMode();
    if (!isAlone && !isCuring && way_.Round() != kLastRound) {
        if (clock < kWeakOut) {
            if (way_.Phase() != BattlePhase::Stands) way_.To(BattlePhase::Stands);
            // After a return to the match, the scene may still be loading.
            if (weakOut_.IsReady() && clock < kWeakOut - kWeakOutNeeds) weakOut_.Start();
            return;
        }
        weakOut_.Clear(way_.Round() + 1 < kLastRound);
    }
    Log().Info("game Over");
    MatchManager::Instance().OnRoundOver();
    if (!isCuring) way_.SetRound(way_.Round() + 1);
    GameGlobal::Fire(isAlone ? EventConstants::OnLocalGameOver : EventConstants::OnMultiGameOver);
}

void GameManager::OnMultiGameOver() {
    if (!IsCuringMode()) MatchManager::Instance().StartMultiGame();
}

// ---- What belongs to each phase

void GameManager::Show(BattlePhase from, BattlePhase to) {
    using enum BattlePhase;
    UIManager& windows = UIManager::Instance();
    FloatingTipsManager& tips = FloatingTipsManager::Instance();
    Fight::FightController* const course = FightBase::FightCtrl();
    if ((from == CutOff || from == Returning) && to != Returning) {
        tips.HideSmallLoading();
        tips.HideGlobalMask();
    }
    // All windows close before the race. Only the one that announces the course closes by itself, when there
    // is time for the flight.
    if (from <= Loading && to > Chosen) windows.CloseAll(true);
    if (to > Flight) windows.CloseIfOpen(UITag::MapRandom);
    if (FightBase* const fight = FightBase::Inst()) fight->Audio().IsCourseHeard = to > Chosen;
    if (from <= CountDown && to >= Race && course != nullptr) course->Camera.RefreshCameraWhenStartRace();
    switch (to) {
        case Home:
        case CutOff:
            Reset();
            for (const UITag tag : {UITag::MapRandom, UITag::GameExit}) windows.CloseIfOpen(tag);
            if (to == Home) return;
            tips.ShowGlobalMask();
            return tips.ShowSmallLoading();
        case Entering:
        case Returning:
            return;
        case Loading:
            if (!way_.IsAlone()) AnnounceCourse();
            return;
        case Chosen:
            return GameGlobal::Fire(EventConstants::OnCloseRandomMap);
        case Flight:
            // Whom all look at next stands elsewhere, so the camera does not come back before.
            if (course != nullptr)
                course->Camera.PlayFreeCamera(ShowsBestDressed() ? TimeTo(BestDressed)
                                                                 : TimeTo(CountDown) - kLanding);
            return GameGlobal::Fire(EventConstants::OnEnterBattle);
        case BestDressed:
            if (course != nullptr) {
                course->Camera.StopFreeCameraImmediately();
                course->Camera.LookAtPlayer(FindBestDressed());
            }
            return GameGlobal::Fire(EventConstants::OnDressUp);
        case CountDown:
            if (from == BestDressed && course != nullptr) course->Camera.StopLookAtPlayer();
            return GameGlobal::Fire(EventConstants::OnGameStartCount);
        case Race:
        case Watching:
            // The window of the countdown raises these events itself, when it has come to its end.
            if (from == CountDown) return;
            return GameGlobal::Fire(to == Race ? EventConstants::OnGameOperate : EventConstants::OnGameWatch);
        case Passed:
            return GameGlobal::Fire(EventConstants::OnGameSuccess);
        case Out:
            return GameGlobal::Fire(EventConstants::OnGameWeedOut);
        case RoundOver:
            return GameGlobal::Fire(EventConstants::OnGameRoundOver);
        case Stands:
            return GameGlobal::Fire(EventConstants::OnGameWeedOutTransition);
    }
}

void GameManager::AnnounceCourse() const {
    UIManager::Instance().CloseAll(true);
    UIManager::Instance().OpenUI(UITag::MapRandom);
    FightBase::Inst()->Audio().PlaySpeech(way_.Round() == 1   ? SpeechType::RandomScene2
                                          : way_.Round() == 2 ? SpeechType::RandomScene3
                                                              : SpeechType::RandomScene1);
}

}  // namespace Quen
