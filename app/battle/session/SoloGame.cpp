#include "app/battle/session/SoloGame.h"

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/TaskBase.h"
#include "app/battle/session/DigitId.h"
#include "app/battle/session/StoryConditions.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/ui/StoryModeArgs.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GuideModule.h"
#include "client/modules/MatchModule.h"
#include "client/modules/RaceModule.h"
#include "platform/engine/Application.h"

namespace Quen {

using Fight::FightBase;
using Kavra::Client::EventConstants;
using Kavra::Data::Info::GameMode;
using Varnis::Task;

namespace {

constexpr std::int32_t kOk = Varnis::Protocol::Response::CODE_OK;

const Fight::TaskInfo& OwnTask() {
    return FightBase::Inst()->Task().GetTaskInfo(OwnDigitId());
}

}  // namespace

void SoloGame::Begin(MatchState state, Simulation::RuntimeConfig& config) {
    IsTimed = false;
    // In a match, the rules let players pass who still run when the time is up.
    config.GameMode = Simulation::GameMode::PersonalChallenge;
    if (state != MatchState::StorySingle) return;
    FightBase::Inst()->FightInfo.maiTaskConfig = StoryConditions::MakeTask(StoryPointId);
    if (const int score = StoryConditions::TargetScore(StoryPointId)) config.TargetScore = score;
    StoryCompletedCondList.clear();
    storyTask_ = FightBase::Inst()->Task().LocalTaskChanged.Subscribe(
        [this](Simulation::GTaskType, int, const Fight::TaskInfo&) { OnTaskLocal(); });
}

void SoloGame::OnTaskLocal() {
    std::vector<int> met = StoryConditions::AllMet(StoryPointId, OwnTask(), false);
    if (met == StoryCompletedCondList) return;
    StoryCompletedCondList = std::move(met);
    GameGlobal::Fire(EventConstants::OnStoryGameCondCompleted);
}

Task<> SoloGame::BeginTrial(std::int32_t map) {
    const auto client = GameGlobal::Client();
    IsTimed = co_await client->MatchModule->C2S_ClientSingleGameRequest(true, map, 0) == kOk;
}

bool SoloGame::IsLate() {
    const auto data = GameGlobal::GameDataModule();
    if (data->GameMode != GameMode::TIMING) return false;
    const auto map =
        Kavra::Data::GameDataManager::Instance().GetMapTemplate(data->CurrentRoundData.CurrentMapId);
    return map && GameGlobal::RaceModule()->RaceTime >= map->TimeLim * 1000;
}

void SoloGame::OnRaceStarted() {
    raceBegan_ = Engine::Application::Current().Loop().RealSeconds();
}

Task<> SoloGame::LocalComplete(Lockstep::Fixed walkDistance) {
    GameGlobal::Fire(EventConstants::OnStoryGameOver);
    const double seconds = Engine::Application::Current().Loop().RealSeconds() - raceBegan_;
    const auto client = GameGlobal::Client();
    const std::int32_t map = client->GameDataModule->CurrentRoundData.CurrentMapId;
    const Lockstep::Fixed limit = FightBase::VerifiedFrame()->RuntimeConfig().MaxTime;
    const bool isTimeUp = limit > 0 && FightBase::VerifiedFrame()->Global().ProgressTime >= limit;
    const std::int64_t time =
        isTimeUp ? limit.ToInt() * std::int64_t{1000} : static_cast<std::int64_t>(seconds * 1000);
    client->RaceModule->RaceTime = time;
    if (client->GameDataModule->GameMode == GameMode::STORY) {
        // Waits for a frame, since other events of the same tick may still change what the tasks count.
        co_await Utilities::Delay(0);
        storyResult_ = StoryResult(map, isTimeUp);
        storyResult_->StoodStill = walkDistance == 0;
        co_return Reports.Add(storyResult_);
    }
    // The server would measure a game whose start it did not hear from an earlier start, so it gets no time.
    const std::int64_t told = std::exchange(IsTimed, false) ? time : 0;
    try {
        const auto answer = co_await client->MatchModule->C2S_ClientSingleGameRequest(false, map, told);
        IsTimed = answer == kOk && client->MatchModule->CostTime > 0;
        // The time of the server is the one that its board shows.
        if (IsTimed && !isTimeUp) client->RaceModule->RaceTime = client->MatchModule->CostTime;
    } catch (const std::exception& exception) {
        // The player sees his result although the server did not hear of it.
        Log().Warn(std::string("nobody heard of the game: ") + exception.what());
    }
}

Varnis::Ref<StoryModeArgs> SoloGame::StoryResult(std::int32_t map, bool isTimeUp) const {
    const auto result = Varnis::MakeRef<StoryModeArgs>();
    result->PointId = StoryPointId;
    result->MapId = map;
    result->CompeteCondId = StoryConditions::AllMet(StoryPointId, OwnTask(), true);
    result->IsWin = StoryConditions::IsWon(StoryPointId, result->CompeteCondId);
    if (!result->IsWin) result->WhyLost = StoryConditions::WhyLost(StoryPointId, OwnTask(), isTimeUp);
    return result;
}

bool SoloGame::HasOwnEnd() {
    return GameGlobal::GameDataModule()->GameMode == GameMode::STORY;
}

void SoloGame::ShowEnd() const {
    switch (GameGlobal::GameDataModule()->GameMode) {
        case GameMode::TIMING:
            return UIManager::Instance().OpenUI(UITag::TimeingRaceAccounts);
        case GameMode::STORY:
            return UIManager::Instance().OpenUI(UITag::StoryMode, storyResult_);
        case GameMode::GUIDE:
            // The lobby goes on without waiting for the server's answer.
            GameGlobal::Fire(EventConstants::OnFightGuideComplete);
            return static_cast<void>(TellFirstSteps());
        default:
            return;
    }
}

Task<> SoloGame::TellFirstSteps() {
    try {
        co_await GameGlobal::Client()->GuideModule->FinishFightGuide();
    } catch (const std::exception& exception) {
        Log().Warn(std::string("the server has yet to hear of the first steps: ") + exception.what());
    }
}

}  // namespace Quen
