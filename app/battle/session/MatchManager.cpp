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
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/data/GameDataManager.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/MatchModule.h"
#include "platform/engine/FreeMemory.h"
#include "protocol/messages/team/GameTeams.schema.h"

namespace Quen {

using Fight::BattleRuns;
using Fight::FightBase;
using Fight::FightModel;
using Kavra::Client::EventConstants;
using Kavra::Data::GameDataManager;
using Kavra::Data::Info::GameMode;
using Simulation::Frame;
using Simulation::RuntimePlayer;
using Simulation::SpeechType;
using Varnis::Task;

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
    Room.OnLost = [this] { ExitBattle(); };
    Room.OnTurnedAway = [this](const char* why) { TurnAway(why); };
    // Nothing of a player's battle goes on after his log-out.
    client_.Follow([this](Kavra::Client::KavraClient&) {
        Room.DropClient();
        TearDown();
        Results.ForgetReports();
    });
    client_.Register<&MatchManager::OnReconnected>(EventConstants::OnReconnectSuccess, this);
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
    // The others do not wait for somebody who plays alone.
    if (isSignle_ && round_) ExitBattle();
    isSignle_ = false;
    // Whoever came back for the end of a round is there as everybody else.
    if (isRunning_) Room.EndReconnect();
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
    if (!Room.IsReconnect()) {
        // Whoever leaves early sees no results of the match before.
        if (shows.CurGroundCount == 0) {
            Results.ForgetReports();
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
    if (round.expired() || !Room.Client) co_return;
    start_.SetPlayer(Lockstep::RunMode::Multiplayer, skill);
    if (!isRunning_) {
        Lockstep::StartParameters& parameters = FightBase::Inst()->FightInfo.StartParams;
        parameters.NetworkClient = Room.Client->Match();
        parameters.InitialFrame = Room.LastFrame.Number;
        parameters.FrameData = Room.LastFrame.Bytes;
    }
    static_cast<void>(Models.PreLoadModel());
    SetGameCallback();
    shows.ResetResultTime();
    // It announces the course before that loads, and whoever loads longer computes no tick of it.
    FightModel::Instance().StartGame(shows.CurGroundCount, Room.IsReconnect());
    isRunning_ = true;
    LoadCourse(nullptr);
}

bool MatchManager::RefreshConfig(const GameMatchRoom& room) {
    int& round = GameManager::Instance().CurGroundCount;
    if (Room.IsReconnect()) {
        const auto* const known = Room.GetCustonProperties("CurGroundCount");
        if (known != nullptr && std::holds_alternative<std::int32_t>(*known))
            round = std::get<std::int32_t>(*known);
    }
    InitConfig();
    RandomWaiting = round == 0 ? kFirstWaiting : kLaterWaiting;
    if (!start_.SetRound(*room, round, RandomWaiting + (round == 0 ? BestShowTime : 0))) return false;
    if (!Room.IsReconnect()) Room.SetCustomProperties("CurGroundCount", round);
    return true;
}

void MatchManager::RefreshAI(const GameMatchRoom& room) {
    if (!Room.IsReconnect()) Room.SetCustomProperties("AICount", room->GetAICount());
    if (GameManager::Instance().CurGroundCount == 0) return start_.TakeBots(*room);
    if (Room.IsReconnect()) {
        // Only until the run has begun: its frame knows them.
        const auto* const known = Room.GetCustonProperties("AiPlayer");
        if (known == nullptr || !std::holds_alternative<std::vector<std::int32_t>>(*known))
            return start_.TakeBots(*room);
        return start_.TakeBots(*room, std::get<std::vector<std::int32_t>>(*known));
    }
    if (FightBase::Game() == nullptr) return;
    start_.TakeBots(*FightBase::VerifiedFrame());
    std::vector<std::int32_t> ids;
    for (const RuntimePlayer& bot : start_.Config->AIPlayers) ids.push_back(bot.UserID);
    Room.SetCustomProperties("AiPlayer", ids);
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

void MatchManager::StartTimeTrial(int mapId) {
    const auto client = GameGlobal::Client();
    auto& data = *client->GameDataModule;
    if (isSignle_ && round_ && data.CurrentRoundData.CurrentMapId == mapId) return;
    data.GameMode = GameMode::TIMING;
    static_cast<void>(FloatingTipsManager::Instance().ShowLoading());
    const auto start = [client, mapId] {
        FloatingTipsManager::Instance().HideLoading();
        static_cast<void>(client->MatchModule->C2S_ClientSingleGameRequest(true, mapId, 0));
    };
    StartSingleGame(mapId, start, MatchState::TimeSingle);
}

void MatchManager::StartStory(std::int32_t pointId) {
    const auto point = GameDataManager::Instance().GetStoryLevelPoint(pointId);
    if (!point) return Log().Error("The story has no place " + std::to_string(pointId));
    auto& mode = GameGlobal::GameDataModule()->GameMode;
    if (isSignle_ && round_ && mode == GameMode::STORY && Solo.StoryPointId == pointId) return;
    mode = GameMode::STORY;
    Solo.StoryPointId = pointId;
    static_cast<void>(FloatingTipsManager::Instance().ShowLoading());
    StartSingleGame(
        point->MapId, [] { FloatingTipsManager::Instance().HideLoading(); }, MatchState::StorySingle);
}

void MatchManager::GiveUpLoading() {
    const bool hasBegun = FightBase::FightCtrl() && !IsFinishLoadSence;
    if (!isSignle_ || !round_ || hasBegun) return;
    FloatingTipsManager::Instance().HideLoading();
    ExitBattle();
}

Task<> MatchManager::BeginSingleGame(int mapId, std::function<void()> start, MatchState state) {
    // A match that was lost, or whatever else goes on, is given up.
    if (Room.Client) Room.OpLeaveRoom();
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
    if (!start_.SetSingleGame(*room, mapId, data->GameMode == GameMode::STORY))
        co_return TurnAway("match_no_course");
    RandomWaiting = 0;
    AddAvatars(room);
    SetGameCallback();
    const Simulation::PlayerSkill skill = co_await StartData::GetSkillParam();
    if (round.expired()) co_return;
    start_.SetPlayer(Lockstep::RunMode::Local, skill);
    co_await Models.PreLoadModel();
    if (round.expired()) co_return;
    Solo.Begin(state, *start_.Config);
    FightModel::Instance().StartGame(0, false);
    isRunning_ = true;
    LoadCourse(std::move(start));
}

// ---- While it runs

void MatchManager::OnReconnected() {
    Results.SendReports();
    static_cast<void>(Solo.Reports.Collect());
}

void MatchManager::SetGameCallback() {
    Lockstep::Runners& runs = BattleRuns::Instance().Runners();
    simulation_.clear();
    const auto hear = [this](auto& event, auto call) {
        simulation_.push_back(event.Subscribe(std::move(call)));
    };
    hear(runs.Callbacks().GameStarted, [this](const Lockstep::Game& game) { OnGameStarted(game); });
    runEnds_ = runs.Callbacks().GameDestroyed.Subscribe(
        [this](const Lockstep::Game& game) { OnGameDestroyed(game); });
    hear(runs.Callbacks().Closed, [this](std::string_view reason) { endedBecause_ = reason; });
    hear(runs.Events().Of<Simulation::EventRaceStarted>(),
         [this](const Simulation::EventRaceStarted&) { OnRaceStarted(); });
    hear(runs.Events().Of<Simulation::EventStateChange>(), [this](const Simulation::EventStateChange& event) {
        Room.SetCustomProperties("GameState", static_cast<std::int32_t>(event.state));
    });
    hear(runs.Events().Of<Simulation::EventMatchDataNotice>(),
         [this](const Simulation::EventMatchDataNotice& event) { Results.OnMatchDataNotice(event); });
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
    // Whoever was not let in has not raced, and loses nothing.
    static_cast<void>(GameGlobal::GameDataModule()->SetGameMatchRoomState());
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
    Results.OnGameStarted(static_cast<const Frame&>(*game.VerifiedFrame()));
    if (isThere) return;
    AddAvatars(GameGlobal::GameDataModule()->GameMatchRoom);
    static_cast<void>(Models.PreLoadModel());
    LoadCourse(nullptr);
}

void MatchManager::OnGameDestroyed(const Lockstep::Game& game) {
    // Whoever leaves has given his room back before.
    if (isSignle_ || !Room.Client) return;
    Room.LastFrame.Number = game.VerifiedFrame()->Number();
    game.VerifiedFrame()->Snapshot(Room.LastFrame.Bytes);
}

void MatchManager::OnRaceStarted() {
    Log().Info("race start");
    Results.OnRaceStarted();
    Solo.OnRaceStarted();
    if (auto* const controller = FightBase::FightCtrl())
        controller->Camera.RefreshCameraControlSetting(
            GameGlobal::SettingOf(Kavra::Data::SettingTypeEnum::CameraAssist));
    UIManager::Instance().CloseIfOpen(UITag::MapRandom);
}

void MatchManager::LoadCourse(std::function<void()> start) {
    IsFinishLoadSence = false;
    curSenceName_ = start_.Course;
    ModelManager::Instance().LoadScene(
        curSenceName_,
        [this, start = std::move(start)] {
            const Life round = round_;
            if (start) start();
            if (!round.expired()) static_cast<void>(SceneLoadFinished());
        },
        [this] { TurnAway("match_no_course"); });
}

void MatchManager::UnloadCurScene() {
    if (!curSenceName_.empty()) ModelManager::Instance().UnloadScene(std::exchange(curSenceName_, ""));
}

Task<> MatchManager::SceneLoadFinished() {
    Log().Info("scene loaded");
    IsFinishLoadSence = true;
    Engine::Scenes& scenes = Engine::Application::Current().Scenes();
    scenes.SetActive(*scenes.FindScene(curSenceName_));
    scenes.Create("FightController")->AddComponent<Fight::FightController>();
    if (!Room.EndReconnect()) co_return;

    const Life round = round_;
    co_await Utilities::Delay(1);
    if (round.expired()) co_return;
    GameGlobal::Fire(EventConstants::OnGameOperate);
    const auto* const controller = FightBase::FightCtrl();
    const bool isRunner = controller != nullptr && controller->IsRunning();
    GameGlobal::Fire(isRunner ? EventConstants::OnGameOperate : EventConstants::OnGameWatch);
}

// A run that has ended by itself has lost the others, and finds them again as after a lost connection. One
// that never began was refused.
void MatchManager::CheckRun() {
    if (!isRunning_ || BattleRuns::Instance().Runners().Default() != nullptr) return;
    isRunning_ = false;
    if (Room.Client && hasBegun_) return Room.Client->Disconnect();
    TurnAway(endedBecause_ == Lockstep::OtherProgram ? "match_other_program"
             : endedBecause_ == Lockstep::OtherData  ? "match_other_data"
                                                     : "加入房间失败");
}

void MatchManager::OnPlayerResult(int uuid, Lockstep::Fixed walkDistance, bool isPassed) {
    if (uuid == OwnDigitId()) {
        if (isSignle_)
            static_cast<void>(OnLocalResult(isPassed));
        else
            Results.OnMultiResult(walkDistance, isPassed);
    }
    if (isPassed && !isSignle_) Results.RefreshChampion();
}

Task<> MatchManager::OnLocalResult(bool isPassed) {
    const Life round = round_;
    simulation_.clear();
    localGame_.Register<&MatchManager::OnLocalGameOver>(EventConstants::OnLocalGameOver, this);
    co_await Solo.LocalComplete();
    if (round.expired()) co_return;
    if (SoloGame::HasOwnEnd())
        OnLocalGameOver();
    else
        GameManager::Instance().ShowRoundResult(isPassed);
}

void MatchManager::OnRoundOver() {
    Results.passPlayerIds = Results.GetPassPlayer();
    Room.SetCustomProperties("PassPlayer", Results.passPlayerIds);
    if (!isSignle_) Results.RefreshChampion();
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
    Solo.End();
    localGame_.Stop();
    UnloadCurScene();
    BattleRuns::Instance().Runners().ShutdownAll();
    FightModel::Instance().ResetCamera();
    static_cast<void>(ReturnMemory());
}

void MatchManager::TearDown() {
    if (!round_) return;
    EndRun();
    for (const UITag tag : {UITag::MapRandom, UITag::GameExit}) UIManager::Instance().CloseIfOpen(tag);
    GameManager::Instance().Reset();
    Models.DisposeModelCache();
}

void MatchManager::ExitBattle() {
    TearDown();
    GameGlobal::Fire(EventConstants::OnExitBattle);
}

void MatchManager::EndCallback() {
    EndRun();
    Room.OpLeaveRoom();
    GameGlobal::Fire(EventConstants::OnExitBattle);
    UIManager::Instance().OpenUI(UITag::GameChampion);
    Models.DisposeModelCache();
}

void MatchManager::OnLocalGameOver() {
    ExitBattle();
    Solo.ShowEnd();
}

void MatchManager::OnPlayerActiveExit() {
    if (Room.Client) {
        Log().Info("离开房间");
        Room.OpLeaveRoom();
    }
    ExitBattle();
}

void MatchManager::TurnAway(const char* why) {
    OnPlayerActiveExit();
    for (const UITag tag : {UITag::Match, UITag::Loading}) UIManager::Instance().CloseIfOpen(tag);
    FloatingTipsManager::Instance().HideLoading();
    FloatingTipsManager::Instance().ShowTipDialog("提示", why, nullptr, nullptr, true);
}

// ---- What the floors below ask

bool MatchManager::IsRoundRunning() {
    return FightBase::FightState() == Simulation::EGameplayState::InProgress;
}

Engine::Handle<Engine::Camera> MatchManager::Camera() {
    const auto* const controller = FightBase::FightCtrl();
    return controller != nullptr && controller->Camera.Control ? controller->Camera.Control->RoleCamera()
                                                               : nullptr;
}

}  // namespace Quen
