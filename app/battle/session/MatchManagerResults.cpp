#include <algorithm>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/FightController.h"
#include "app/battle/runtime/FightModel.h"
#include "app/battle/session/DigitId.h"
#include "app/battle/session/GameManager.h"
#include "app/battle/session/MatchManager.h"
#include "app/battle/session/StoryConditions.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/MatchModule.h"
#include "client/modules/RaceModule.h"

// How the player fares, and who hears of it.
namespace Quen {

using Fight::FightBase;
using Kavra::Client::EventConstants;
using Kavra::Data::Info::GameMode;
using Varnis::Task;

namespace {

// The end of these is shown by windows of their own.
bool HasOwnEnd() {
    const GameMode mode = GameGlobal::GameDataModule()->GameMode;
    return mode == GameMode::STORY || mode == GameMode::GUIDE;
}

int RankOf(int uuid) {
    const auto* const controller = FightBase::FightCtrl();
    return controller != nullptr ? controller->GetPlayerRank(uuid) : 0;
}

}  // namespace

void MatchManager::OnMatchDataNotice(const Simulation::EventMatchDataNotice& notice) {
    if (notice.UUID != OwnDigitId()) return;
    switch (notice.type) {
        case Simulation::MatchDataNoticeType::Rush:
            ++statistics_.SwoopCount;
            break;
        case Simulation::MatchDataNoticeType::Hit:
            ++statistics_.SpeedDown;
            break;
        case Simulation::MatchDataNoticeType::Rebirth:
            ++statistics_.SpeedReborn;
            break;
        case Simulation::MatchDataNoticeType::TeamScore:
            statistics_.TeamRaceScore += notice.value;
            break;
        default:
            break;
    }
}

void MatchManager::OnPlayerResult(int uuid, Lockstep::Fixed walkDistance, bool isPassed) {
    if (uuid == OwnDigitId()) {
        if (isSignle_)
            static_cast<void>(OnLocalResult(isPassed));
        else
            OnMultiResult(walkDistance, isPassed);
    }
    if (isPassed && !isSignle_) RefreshChampion();
}

void MatchManager::OnMultiResult(Lockstep::Fixed walkDistance, bool isPassed) {
    statistics_.ForwardDistance += walkDistance.ToInt();
    rank = RankOf(OwnDigitId());
    // Where people are thrown out one by one, their places count down from the last one that passes.
    const Simulation::RuntimeConfig& config = RuntimeConfig();
    if (!isPassed && rank <= config.MaxPassCount) rank += config.PlayerCount - config.MaxPassCount;
    isSuccess = isPassed;
    GameManager& shows = GameManager::Instance();
    shows.CompletedRound = shows.CurGroundCount;
    shows.ShowRoundResult(isPassed);
    SendGameAccounts(isPassed);
}

// The first one of the last round.
void MatchManager::RefreshChampion() {
    const auto& room = GameGlobal::GameDataModule()->GameMatchRoom;
    GameManager& shows = GameManager::Instance();
    if (!room || !room->FixedMap || room->FixedMap->Count() != shows.CurGroundCount + 1) return;
    for (const int id : GetPassPlayer())
        if (RankOf(id) == 1) shows.ChampionRuntimePlayer = FindMember(*room, id);
}

void MatchManager::SendGameAccounts(bool isPassed) {
    const auto& room = GameGlobal::GameDataModule()->GameMatchRoom;
    const auto result = Varnis::MakeRef<Kavra::Data::Proto::SeasonRaceItem>();
    result->isWin = isPassed && rank <= RuntimeConfig().MaxPassCount;
    result->isChampion = isPassed && GameManager::Instance().CurGroundCount == 2 && rank == 1;
    result->mileage = statistics_.ForwardDistance;
    result->rank = rank;
    result->mapId = (*room->FixedMap)[room->FixedMap->Count() - 1];
    result->recordTime = FightBase::FightStateTime().ToInt();
    const auto& races = GameGlobal::RaceModule();
    constexpr int interfereCount = 0;
    static_cast<void>(races->GameAccounts(result, races->GameMode, statistics_.SpeedDown,
                                          statistics_.SpeedReborn, rank, interfereCount, isPassed ? 1 : 0,
                                          statistics_.SwoopCount, statistics_.TeamRaceScore,
                                          std::exchange(isNewRace_, false)));
}

// ---- Games for one

Task<> MatchManager::OnLocalResult(bool isPassed) {
    const Life round = round_;
    co_await LocalComplete();
    if (round.expired()) co_return;
    if (HasOwnEnd())
        OnLocalGameOver();
    else
        GameManager::Instance().ShowRoundResult(isPassed);
}

Task<> MatchManager::LocalComplete() {
    GameGlobal::Fire(EventConstants::OnStoryGameOver);
    simulation_.clear();
    localGame_.Register<&MatchManager::OnLocalGameOver>(EventConstants::OnLocalGameOver, this);
    const double seconds = Engine::Application::Current().Loop().RealSeconds() - raceBegan_;
    const auto client = GameGlobal::Client();
    client->RaceModule->RaceTime = static_cast<std::int64_t>(seconds * 1000);
    try {
        co_await client->MatchModule->C2S_ClientSingleGameRequest(
            false, client->GameDataModule->CurrentRoundData.CurrentMapId, client->RaceModule->RaceTime);
    } catch (const std::exception& exception) {
        // The player sees his result all the same.
        Log().Warn(std::string("nobody heard of the game: ") + exception.what());
    }
}

// ---- Who has passed

std::vector<int> MatchManager::GetPassPlayer() const {
    return Fight::FightModel::Instance().GetPassPlayerId(RuntimeConfig().RoundCount);
}

bool MatchManager::IsSuccess(int playId) const {
    const std::vector<int> passed = GetPassPlayer();
    return std::ranges::find(passed, playId) != passed.end();
}

int MatchManager::GetIntegralScore() const {
    const auto* const controller = FightBase::FightCtrl();
    const Simulation::Role* const role = controller != nullptr ? controller->LocalRole() : nullptr;
    return role != nullptr ? role->task.score : 0;
}

// ---- The story

namespace {

const Fight::TaskInfo& OwnTask() {
    return FightBase::Inst()->Task().GetTaskInfo(OwnDigitId());
}

}  // namespace

void MatchManager::OnTaskLocal() {
    std::vector<int> met = StoryConditions::AllMet(StoryPointId, OwnTask());
    if (met.empty()) return;
    StoryCompletedCondList = std::move(met);
    GameGlobal::Fire(EventConstants::OnStoryGameCondCompleted);
}

MatchManager::StoryResult MatchManager::GetStoryCompleteCond() {
    return {StoryConditions::IsCleared(StoryPointId, OwnTask()),
            StoryConditions::AllMet(StoryPointId, OwnTask())};
}

bool MatchManager::IsCondCompleted(int condId) const {
    return StoryConditions::IsMet(condId, OwnTask());
}

}  // namespace Quen
