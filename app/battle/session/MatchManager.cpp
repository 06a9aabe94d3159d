#include "app/battle/session/MatchManager.h"

#include <algorithm>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightController.h"
#include "app/battle/runtime/FightModel.h"
#include "app/battle/runtime/FightRuntime.h"
#include "app/battle/runtime/TeachBase.h"
#include "app/battle/session/DigitId.h"
#include "app/battle/session/GameComp.h"
#include "app/battle/session/GameManager.h"
#include "app/battle/session/StoryConditions.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/StoryModeArgs.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GuideModule.h"
#include "platform/engine/FreeMemory.h"
#include "protocol/messages/team/GameTeams.schema.h"

namespace Quen {

using Fight::BattleRuns;
using Fight::FightBase;
using Fight::FightModel;
using Kavra::Client::EventConstants;
using Kavra::Data::Info::GameMode;
using Varnis::Task;
using PlayedMode = Simulation::GameMode;
using Simulation::Frame;
using Simulation::RuntimePlayer;
using Simulation::SpeechType;

namespace {

// Seconds around the flight over the course, while the next map is drawn.
constexpr int kFirstWaiting = 15;
constexpr int kLaterWaiting = 7;

// What only the course needed goes within the next frames.
Task<> ReturnMemory() {
    co_await Utilities::Delay(1);
    Engine::ReturnFreeMemory();
}

}  // namespace

MatchManager::MatchManager() = default;

MatchManager::~MatchManager() {
    upstairs_.Set(static_cast<IBattle*>(nullptr));
}

void MatchManager::Init() {
    upstairs_.Set(static_cast<IBattle*>(this));
    const auto root = Engine::Application::Current().Scenes().Create("MatchManager");
    root->KeepAcrossScenes();
    root->AddComponent<GameComp>();
    // Nothing of a player's battle goes on after his log-out.
    client_.Follow([this](Kavra::Client::KavraClient&) {
        DropClient();
        TearDown();
    });
    client_.Register<&MatchManager::OnPlayerActiveExit>(EventConstants::OnPlayerActiveExit, this);
}

// ---- Start

void MatchManager::InitConfig() {
    if (FightBase::Inst() == nullptr) FightBase::Creat<Fight::FightRuntime>();
    if (!start_.Begin()) return;
    FightBase::Inst()->Teach().TeachChangedAction.Add<&MatchManager::TeachChangedAction>(this);
}

void MatchManager::TeachChangedAction(const Fight::TeachChangeData& change) {
    if (change.oldData) {
        GameGlobal::GameDataModule()->FightGuideId = change.oldData->tableID;
        GameGlobal::Fire(EventConstants::OnFightGuideRemove);
    }
    if (change.newData) {
        GameGlobal::GameDataModule()->FightGuideId = change.newData->tableID;
        GameGlobal::Fire(EventConstants::OnFightGuideAdd);
    }
}

void MatchManager::StartMultiGame() {
    static_cast<void>(BeginRound());
}

Task<> MatchManager::BeginRound() {
    Log().Info("start game");
    isSignle_ = false;
    // Whoever came back for the end of a round is there as everybody else.
    if (isRunning_ && std::exchange(isReconnect_, false)) EndWaitForRoom();
    UnloadCurScene();
    const GameMatchRoom room = GameGlobal::GameDataModule()->GameMatchRoom;
    GameManager& shows = GameManager::Instance();
    if (!room || !RefreshConfig(room)) {
        EndCallback();
        shows.Reset();
        co_return;
    }
    round_ = std::make_shared<char>();
    const Life round = round_;
    if (!isReconnect_) {
        // Whoever leaves early sees no results of the match before.
        if (shows.CurGroundCount == 0) {
            shows.ChampionRuntimePlayer = nullptr;
            GameGlobal::GameDataModule()->CurrentRoundData.SeasonRaceItem = nullptr;
        }
        UIManager::Instance().CloseUI(UITag::Match);
        UIManager::Instance().OpenUI(UITag::MapRandom);
        FightBase::Inst()->Audio().PlaySpeech(shows.CurGroundCount == 1   ? SpeechType::RandomScene2
                                              : shows.CurGroundCount == 2 ? SpeechType::RandomScene3
                                                                          : SpeechType::RandomScene1);
    }
    RefreshAI(room);
    AddAvatars(room);
    const Simulation::PlayerSkill skill = co_await StartData::GetSkillParam();
    if (round.expired() || !Client) co_return;
    start_.SetPlayer(Lockstep::RunMode::Multiplayer, skill);
    if (!isRunning_) FightBase::Inst()->FightInfo.StartParams.NetworkClient = Client->Match();
    static_cast<void>(Models.PreLoadModel());
    SetGameCallback();
    shows.ResetResultTime();
    // It announces the course before that loads, and whoever loads longer computes no tick of it.
    FightModel::Instance().StartGame(shows.CurGroundCount, isReconnect_);
    isRunning_ = true;
    LoadCourse(nullptr);
}

bool MatchManager::RefreshConfig(const GameMatchRoom& room) {
    int& round = GameManager::Instance().CurGroundCount;
    if (isReconnect_) {
        const auto* const known = GetCustonProperties("CurGroundCount");
        if (known != nullptr && std::holds_alternative<std::int32_t>(*known))
            round = std::get<std::int32_t>(*known);
    }
    InitConfig();
    RandomWaiting = round == 0 ? kFirstWaiting : kLaterWaiting;
    if (!start_.SetRound(*room, round, RandomWaiting + (round == 0 ? BestShowTime : 0))) return false;
    if (!isReconnect_) SetCustomProperties("CurGroundCount", round);
    return true;
}

void MatchManager::RefreshAI(const GameMatchRoom& room) {
    if (!isReconnect_) SetCustomProperties("AICount", room->GetAICount());
    if (GameManager::Instance().CurGroundCount == 0) return start_.TakeBots(*room);
    if (isReconnect_) {
        // Only until the run has begun: its frame knows them.
        const auto* const known = GetCustonProperties("AiPlayer");
        if (known == nullptr || !std::holds_alternative<std::vector<std::int32_t>>(*known))
            return start_.TakeBots(*room);
        return start_.TakeBots(*room, std::get<std::vector<std::int32_t>>(*known));
    }
    if (FightBase::Game() == nullptr) return;
    start_.TakeBots(*FightBase::VerifiedFrame());
    std::vector<std::int32_t> ids;
    for (const RuntimePlayer& bot : start_.Config->AIPlayers) ids.push_back(bot.UserID);
    SetCustomProperties("AiPlayer", ids);
}

void MatchManager::AddAvatars(const GameMatchRoom& room) {
    for (const auto& member : *room->GameMembers) {
        const bool isOut =
            member->IsAI && std::ranges::none_of(start_.Config->AIPlayers, [&](const auto& bot) {
                return ToDigitId(member->Role->digitID) == bot.UserID;
            });
        if (!isOut && member->Role->Avatar) Models.AddAvatar(member->Role->Avatar->avatar);
    }
}

void MatchManager::StartSingleGame(int mapId, std::function<void()> start, MatchState state) {
    static_cast<void>(BeginSingleGame(mapId, std::move(start), state));
}

Task<> MatchManager::BeginSingleGame(int mapId, std::function<void()> start, MatchState state) {
    // A match that was lost, or whatever else goes on, is given up.
    if (Client) OpLeaveRoom();
    TearDown();
    isSignle_ = true;
    InitConfig();
    round_ = std::make_shared<char>();
    const Life round = round_;
    const auto maps = Varnis::MakeRef<Varnis::Array<std::int32_t>>(1);
    (*maps)[0] = mapId;
    const auto data = GameGlobal::GameDataModule();
    data->CreateSingleGameMatchRoom(maps);
    const GameMatchRoom room = data->GameMatchRoom;
    if (!start_.SetSingleGame(*room, mapId, data->GameMode == GameMode::STORY)) co_return;
    RandomWaiting = 0;
    AddAvatars(room);
    SetGameCallback();
    const Simulation::PlayerSkill skill = co_await StartData::GetSkillParam();
    if (round.expired()) co_return;
    start_.SetPlayer(Lockstep::RunMode::Local, skill);
    co_await Models.PreLoadModel();
    if (round.expired()) co_return;
    start_.Config->GameMode = PlayedMode::CommonMatch;
    if (state == MatchState::StorySingle) {
        start_.Config->GameMode = PlayedMode::PersonalChallenge;
        FightBase::Inst()->FightInfo.maiTaskConfig = StoryConditions::MakeTask(StoryPointId);
        StoryCompletedCondList.clear();
        storyTask_ = FightBase::Inst()->Task().LocalTaskChanged.Subscribe(
            [this](Simulation::GTaskType, int, const Fight::TaskInfo&) { OnTaskLocal(); });
    }
    FightModel::Instance().StartGame(0, false);
    isRunning_ = true;
    LoadCourse(std::move(start));
}

// ---- While it runs

void MatchManager::SetGameCallback() {
    Lockstep::Runners& runs = BattleRuns::Instance().Runners();
    simulation_.clear();
    const auto hear = [this](auto& event, auto call) {
        simulation_.push_back(event.Subscribe(std::move(call)));
    };
    hear(runs.Callbacks().GameStarted, [this](const Lockstep::Game& game) { OnGameStarted(game); });
    hear(runs.Callbacks().Closed, [this](std::string_view reason) { endedBecause_ = reason; });
    hear(runs.Events().Of<Simulation::EventRaceStarted>(),
         [this](const Simulation::EventRaceStarted&) { OnRaceStarted(); });
    hear(runs.Events().Of<Simulation::EventStateChange>(), [this](const Simulation::EventStateChange& event) {
        SetCustomProperties("GameState", static_cast<std::int32_t>(event.state));
    });
    hear(runs.Events().Of<Simulation::EventMatchDataNotice>(),
         [this](const Simulation::EventMatchDataNotice& event) { OnMatchDataNotice(event); });
    hear(runs.Events().Of<Simulation::EventPlayerSuccess>(),
         [this](const Simulation::EventPlayerSuccess& event) {
             OnPlayerResult(event.UUID, event.walkDistance, true);
         });
    hear(runs.Events().Of<Simulation::EventPlayerFail>(), [this](const Simulation::EventPlayerFail& event) {
        OnPlayerResult(event.UUID, event.walkDistance, false);
    });
}

// Whoever comes late, or back, finds the match in any round.
void MatchManager::OnGameStarted(const Lockstep::Game& game) {
    Log().Info("Game started");
    hasBegun_ = true;
    if (isSignle_) return;
    const Simulation::RuntimeConfig& played =
        static_cast<const Frame&>(*game.VerifiedFrame()).RuntimeConfig();
    int& round = GameManager::Instance().CurGroundCount;
    const bool isThere = played.RoundCount == round;
    if (!isThere) {
        round = played.RoundCount;
        UnloadCurScene();
        RandomWaiting = kLaterWaiting;
        start_.SetRound(*GameGlobal::GameDataModule()->GameMatchRoom, round, 0);
    }
    start_.Config->Assign(played);
    if (isThere) return;
    AddAvatars(GameGlobal::GameDataModule()->GameMatchRoom);
    static_cast<void>(Models.PreLoadModel());
    LoadCourse(nullptr);
}

void MatchManager::OnRaceStarted() {
    Log().Info("race start");
    isNewRace_ = true;
    raceBegan_ = Engine::Application::Current().Loop().RealSeconds();
    if (auto* const controller = FightBase::FightCtrl())
        controller->RefreshCameraControlSetting(
            GameGlobal::SettingOf(Kavra::Data::SettingTypeEnum::CameraAssist));
    UIManager::Instance().CloseIfOpen(UITag::MapRandom);
}

void MatchManager::LoadCourse(std::function<void()> start) {
    IsFinishLoadSence = false;
    curSenceName_ = start_.Course;
    ModelManager::Instance().LoadScene(curSenceName_, [this, start = std::move(start)] {
        const Life round = round_;
        if (start) start();
        if (!round.expired()) static_cast<void>(SceneLoadFinished());
    });
}

void MatchManager::UnloadCurScene() {
    if (!curSenceName_.empty()) ModelManager::Instance().UnloadScene(std::exchange(curSenceName_, ""));
}

Task<> MatchManager::SceneLoadFinished() {
    Log().Info("scene loaded");
    IsFinishLoadSence = true;
    statistics_ = {};
    Engine::Scenes& scenes = Engine::Application::Current().Scenes();
    scenes.SetActive(*scenes.FindScene(curSenceName_));
    scenes.Create("FightController")->AddComponent<Fight::FightController>();
    if (!std::exchange(isReconnect_, false)) co_return;

    EndWaitForRoom();
    const Life round = round_;
    co_await Utilities::Delay(1);
    if (round.expired()) co_return;
    GameGlobal::Fire(EventConstants::OnGameOperate);
    const auto* const controller = FightBase::FightCtrl();
    const bool isRunner = controller != nullptr && controller->IsJoin();
    GameGlobal::Fire(isRunner ? EventConstants::OnGameOperate : EventConstants::OnGameWatch);
}

// A run that has ended by itself has lost the others, and finds them again as after a lost connection. One
// that never began was refused.
void MatchManager::CheckRun() {
    if (!isRunning_ || BattleRuns::Instance().Runners().Default() != nullptr) return;
    isRunning_ = false;
    if (Client && hasBegun_) return Client->Disconnect();
    TurnAway(endedBecause_ == Lockstep::OtherProgram ? "match_other_program"
             : endedBecause_ == Lockstep::OtherData  ? "match_other_data"
                                                     : "加入房间失败");
}

void MatchManager::OnRoundOver() {
    passPlayerIds = GetPassPlayer();
    SetCustomProperties("PassPlayer", passPlayerIds);
    if (!isSignle_) RefreshChampion();
    simulation_.clear();
    if (isSignle_ || !GameGlobal::GameDataModule()->IsCuringMode()) return;
    EndCallback();
    GameManager::Instance().Reset();
}

// ---- End

void MatchManager::EndRun() {
    round_ = nullptr;
    isRunning_ = hasBegun_ = false;
    IsFinishLoadSence = false;
    simulation_.clear();
    storyTask_ = nullptr;
    localGame_.Stop();
    UnloadCurScene();
    BattleRuns::Instance().Runners().ShutdownAll();
    FightModel::Instance().ResetCamera();
    static_cast<void>(ReturnMemory());
}

void MatchManager::TearDown() {
    if (!round_) return;
    EndRun();
    UIManager::Instance().CloseIfOpen(UITag::MapRandom);
    GameManager::Instance().Reset();
    Models.DisposeModelCache();
}

void MatchManager::EndCallback() {
    EndRun();
    OpLeaveRoom();
    GameGlobal::Fire(EventConstants::OnExitBattle);
    UIManager::Instance().OpenUI(UITag::GameChampion);
    Models.DisposeModelCache();
}

void MatchManager::OnLocalGameOver() {
    TearDown();
    GameGlobal::Fire(EventConstants::OnExitBattle);
    switch (GameGlobal::GameDataModule()->GameMode) {
        case GameMode::TIMING:
            return UIManager::Instance().OpenUI(UITag::TimeingRaceAccounts);
        case GameMode::STORY: {
            const StoryResult result = GetStoryCompleteCond();
            const auto args = Varnis::MakeRef<StoryModeArgs>();
            args->ShowIndex = 3;
            args->IsWin = result.IsCleared;
            args->CompeteCondId = result.Conditions;
            return UIManager::Instance().OpenUI(UITag::StoryMode, args);
        }
        case GameMode::GUIDE:
            return static_cast<void>(FinishGuide());
        default:
            return;
    }
}

Task<> MatchManager::FinishGuide() {
    const auto client = GameGlobal::Client();
    co_await client->GuideModule->FinishFightGuide();
    client->Fire(EventConstants::OnFightGuideComplete);
}

void MatchManager::OnPlayerActiveExit() {
    if (Client) {
        Log().Info("离开房间");
        OpLeaveRoom();
    }
    TearDown();
    GameGlobal::Fire(EventConstants::OnExitBattle);
}

// ---- What the floors below ask

bool MatchManager::IsRoundRunning() {
    return FightBase::FightState() == Simulation::EGameplayState::InProgress;
}

Engine::Handle<Engine::Camera> MatchManager::Camera() {
    const auto* const controller = FightBase::FightCtrl();
    return controller != nullptr && controller->cameraControl ? controller->cameraControl->RoleCamera()
                                                              : nullptr;
}

}  // namespace Quen
