#include "app/battle/session/MatchManager.h"

#include <algorithm>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightModel.h"
#include "app/battle/runtime/TeachBase.h"
#include "app/battle/session/DigitId.h"
#include "app/battle/session/FightRuntime.h"
#include "app/battle/session/GameComp.h"
#include "app/battle/session/GameManager.h"
#include "app/battle/view/FightController.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GuideModule.h"
#include "client/rounds/Rounds.h"
#include "platform/engine/FreeMemory.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "tables/sheets/GameDataManager.h"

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

// Waits a second, since the objects of the course are freed within the next frames.
Task<> ReturnMemory() {
    co_await Utilities::Delay(1);
    Engine::ReturnFreeMemory();
}

// How long a run waits for its first frame. A lost connection is noticed earlier, after which the player can
// return; a run that gives up by itself has been refused.
constexpr float kTimeToStart = 25;

// What everybody reads when somebody was refused for his version. Also properties of the room, by which he
// tells his friends: their value is his user id.
constexpr const char *kOtherProgram = "match_other_program", *kOtherData = "match_other_data";

// Whether this user has come to the match in the player's own team.
bool IsFriend(int user) {
    const auto& room = GameGlobal::GameDataModule()->GameMatchRoom;
    if (!room || !room->GameMembers) return false;
    const auto teamOf = [&](int id) {
        for (const auto& member : *room->GameMembers)
            if (Kavra::Rounds::UserIdOf(*member) == id) return member->GameTeamId;
        return Varnis::Text();
    };
    const Varnis::Text own = teamOf(OwnDigitId());
    return !own.IsNullOrEmpty() && teamOf(user) == own;
}

// A client that returns to a match goes on from the snapshot `bytes` of the frame `frame`; others pass 0 and
// nothing.
void SetStart(std::shared_ptr<Lockstep::Transport> others, int frame, std::vector<std::uint8_t> bytes) {
    Lockstep::StartParameters& parameters = FightBase::Inst()->FightInfo.StartParams;
    parameters.NetworkClient = std::move(others);
    parameters.StartGameTimeoutInSeconds = kTimeToStart;
    parameters.InitialFrame = frame;
    parameters.FrameData = std::move(bytes);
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
    GameManager::Instance();  // creates it, so that it hears of all phases
    Room.OnEnd = [this](BattleEnd why, const char* words) { End(why, words); };
    // Called for each new client, so after each log-out: the battle of the former player ends.
    client_.Follow([this](Kavra::Client::KavraClient&) {
        End(BattleEnd::LoggedOut);
        Results.ForgetReports();
    });
    client_.Register(EventConstants::OnGameMatchRoomUpdate, [this] { Room.OnRoomUpdate(); });
    client_.Register<&MatchManager::OnReconnected>(EventConstants::OnReconnectSuccess, this);
    client_.Register<&MatchManager::OnLocalGameOver>(EventConstants::OnLocalGameOver, this);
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
    UnloadCurScene();
    const GameMatchRoom room = GameGlobal::GameDataModule()->GameMatchRoom;
    // The game server has closed the match room meanwhile.
    if (!room) co_return End(BattleEnd::Missed, "加入房间失败");
    // The player looks for another match already, which will call him.
    if (Room.IsForAnother()) co_return End(BattleEnd::Called);
    if (!RefreshConfig(room)) co_return End(BattleEnd::Played);
    round_.End();
    // After a return to the match, its results stay.
    const bool isNew = !Room.IsReconnect();
    if (way_.Round() == 0 && Room.LastFrame.Bytes.empty()) {
        // Otherwise a player who leaves early would see results of the match before.
        Results.ForgetReports();
        GameManager::Instance().ChampionRuntimePlayer = nullptr;
        GameManager::Instance().RunnersUp = {};
        GameManager::Instance().CompletedRound = 0;
        GameGlobal::GameDataModule()->CurrentRoundData.SeasonRaceItem = nullptr;
    }
    way_.To(isNew ? BattlePhase::Loading : BattlePhase::Returning);
    RefreshAI(room);
    AddAvatars(room);
    const Simulation::PlayerSkill skill = co_await round_.Wait(StartData::GetSkillParam());
    if (!GameGlobal::Client() || !Room.Client) co_return;
    start_.SetPlayer(Lockstep::RunMode::Multiplayer, skill);
    if (run_ == Run::None) SetStart(Room.Client->Match(), Room.LastFrame.Number, Room.LastFrame.Bytes);
    static_cast<void>(Models.PreLoadModel());
    SetGameCallback();
    // The round is announced before its course loads. Until then this client computes no tick of it, and
    // would fall behind.
    FightModel::Instance().StartGame(way_.Round(), Room.IsReconnect());
    // After a return to the match, the lobby stays visible until the course is loaded.
    if (Room.IsReconnect()) FightModel::Instance().ResetCamera();
    if (run_ == Run::None) run_ = Run::Begins;
    LoadCourse(nullptr);
}

// Everybody in the room can write its properties. So whoever comes back begins with the round and the bots
// that he knows himself, until the match gives him a frame (OnGameStarted).
bool MatchManager::RefreshConfig(const GameMatchRoom& room) {
    const int round = way_.Round();
    InitConfig();
    RandomWaiting = Kavra::Rounds::TimeToDraw(round);
    if (!start_.SetRound(*room, round)) return false;
    if (!Room.IsReconnect()) Room.SetCustomProperties("CurGroundCount", round);
    return true;
}

void MatchManager::RefreshAI(const GameMatchRoom& room) {
    if (!Room.IsReconnect()) Room.SetCustomProperties("AICount", room->GetAICount());
    if (way_.Round() == 0) return start_.TakeBots(*room);
    if (Room.IsReconnect() || FightBase::Game() == nullptr) return;
    start_.TakeBots(*room, *FightBase::VerifiedFrame());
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
    auto& data = *GameGlobal::GameDataModule();
    if (LoadsAlone() && data.GameMode == GameMode::TIMING && data.CurrentRoundData.CurrentMapId == mapId)
        return;
    data.GameMode = GameMode::TIMING;
    static_cast<void>(FloatingTipsManager::Instance().ShowLoading());
    const auto start = [this, mapId] {
        FloatingTipsManager::Instance().HideLoading();
        static_cast<void>(Solo.BeginTrial(mapId));
    };
    StartSingleGame(mapId, start, MatchState::TimeSingle);
}

void MatchManager::StartStory(std::int32_t pointId) {
    const auto point = GameDataManager::Instance().GetStoryLevelPoint(pointId);
    if (!point) return Log().Error("The story has no place " + std::to_string(pointId));
    auto& mode = GameGlobal::GameDataModule()->GameMode;
    if (LoadsAlone() && mode == GameMode::STORY && Solo.StoryPointId == pointId) return;
    mode = GameMode::STORY;
    Solo.StoryPointId = pointId;
    static_cast<void>(FloatingTipsManager::Instance().ShowLoading());
    StartSingleGame(
        point->MapId, [] { FloatingTipsManager::Instance().HideLoading(); }, MatchState::StorySingle);
}

void MatchManager::StartAgain() {
    const auto data = GameGlobal::GameDataModule();
    if (data->GameMode == GameMode::STORY)
        StartStory(Solo.StoryPointId);
    else
        StartTimeTrial(data->CurrentRoundData.CurrentMapId);
}

void MatchManager::GiveUpLoading() {
    if (LoadsAlone()) End(BattleEnd::Left);
}

Task<> MatchManager::BeginSingleGame(int mapId, std::function<void()> start, MatchState state) {
    // Gives up a match that was lost, and whatever else goes on.
    End(BattleEnd::Restarted);
    way_.SetAlone();
    way_.To(BattlePhase::Loading);
    InitConfig();
    const auto maps = Varnis::MakeRef<Varnis::Array<std::int32_t>>(1);
    (*maps)[0] = mapId;
    const auto data = GameGlobal::GameDataModule();
    data->CreateSingleGameMatchRoom(maps);
    const GameMatchRoom room = data->GameMatchRoom;
    if (!start_.SetSingleGame(*room, mapId, data->GameMode == GameMode::STORY))
        co_return End(BattleEnd::Refused, "match_no_course");
    RandomWaiting = 0;
    AddAvatars(room);
    SetGameCallback();
    const Simulation::PlayerSkill skill = co_await round_.Wait(StartData::GetSkillParam());
    if (!GameGlobal::Client()) co_return;
    start_.SetPlayer(Lockstep::RunMode::Local, skill);
    SetStart(nullptr, 0, {});
    co_await round_.Wait(Models.PreLoadModel());
    Solo.Begin(state, *start_.Config);
    FightModel::Instance().StartGame(0, false);
    run_ = Run::Begins;
    LoadCourse(std::move(start));
}

// ---- While it runs

void MatchManager::OnReconnected() {
    Results.SendReports();
    static_cast<void>(Solo.Reports.Collect());
    if (GameGlobal::Client()->GuideModule->HasToTellFightGuide())
        static_cast<void>(SoloGame::TellFirstSteps());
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

// A client that comes late or returns may find the match in another round than it expects.
void MatchManager::OnGameStarted(const Lockstep::Game& game) {
    Log().Info("Game started");
    run_ = Run::HasFrame;
    if (way_.IsAlone()) return;
    // The server hears only now that the player takes part: without a run he has not raced, and loses
    // nothing.
    static_cast<void>(GameGlobal::GameDataModule()->SetGameMatchRoomState());
    const auto& played =
        static_cast<const Simulation::RuntimeConfig&>(game.VerifiedFrame()->AnnouncedConfig());
    const bool isThere = played.RoundCount == way_.Round();
    if (!isThere) {
        way_.SetRound(played.RoundCount);
        UnloadCurScene();
        RandomWaiting = Kavra::Rounds::TimeToDraw(way_.Round());
        start_.SetRound(*GameGlobal::GameDataModule()->GameMatchRoom, way_.Round());
    }
    start_.Config->Assign(played);
    Results.OnGameStarted(static_cast<const Frame&>(*game.VerifiedFrame()));
    if (isThere) return;
    AddAvatars(GameGlobal::GameDataModule()->GameMatchRoom);
    static_cast<void>(Models.PreLoadModel());
    LoadCourse(nullptr);
}

void MatchManager::OnGameDestroyed(const Lockstep::Game& game) {
    // A player who leaves has no Client any more. Only after a lost connection the last frame is kept.
    if (way_.IsAlone() || !Room.Client) return;
    Room.LastFrame.Number = game.VerifiedFrame()->Number();
    game.VerifiedFrame()->Snapshot(Room.LastFrame.Bytes);
}

void MatchManager::OnRaceStarted() {
    Log().Info("race start");
    Results.OnRaceStarted();
    Solo.OnRaceStarted();
}

void MatchManager::LoadCourse(std::function<void()> start) {
    curSenceName_ = start_.Course;
    ModelManager::Instance().LoadScene(
        curSenceName_,
        [this, start = std::move(start)] {
            if (start) start();
            SceneLoadFinished();
        },
        [this] { End(BattleEnd::Refused, "match_no_course"); });
}

void MatchManager::UnloadCurScene() {
    if (!curSenceName_.empty()) ModelManager::Instance().UnloadScene(std::exchange(curSenceName_, ""));
}

void MatchManager::SceneLoadFinished() {
    Log().Info("scene loaded");
    Engine::Scenes& scenes = Engine::Application::Current().Scenes();
    scenes.SetActive(*scenes.FindScene(curSenceName_));
    if (const auto& root = FightBase::Inst()->CameraRoot)
        root->FindComponent<Engine::Camera>(Engine::Search::Everything)->SetEnabled(true);
    const auto controller = scenes.Create("FightController")->AddComponent<Fight::FightController>();
    controller->Camera.RefreshCameraControlSetting(
        GameGlobal::SettingOf(Kavra::Data::SettingTypeEnum::CameraAssist));
}

bool MatchManager::IsFinishLoadSence() const {
    return way_.Phase() == BattlePhase::Loading && FightBase::FightCtrl() != nullptr;
}

// Handles a run that has ended by itself. If it had a frame, it has lost the others, and the client returns
// as after a lost connection. If it had none, the match has refused this client.
void MatchManager::CheckRun() {
    if (run_ == Run::None || BattleRuns::Instance().Runners().Default() != nullptr) return;
    const bool hadFrame = std::exchange(run_, Run::None) == Run::HasFrame;
    if (Room.Client && hadFrame) return Room.Client->Disconnect();
    const char* const differs = endedBecause_ == Lockstep::OtherProgram ? kOtherProgram
                                : endedBecause_ == Lockstep::OtherData  ? kOtherData
                                                                        : nullptr;
    // The others have to know as well, since theirs may be the older version.
    if (differs != nullptr) Room.SetCustomProperties(differs, OwnDigitId());
    End(BattleEnd::Refused, differs != nullptr ? differs : "加入房间失败");
}

void MatchManager::OnPlayerResult(int userId, Lockstep::Fixed walkDistance, bool isPassed) {
    if (userId == OwnDigitId()) {
        if (way_.IsAlone())
            static_cast<void>(OnLocalResult(walkDistance, isPassed));
        else
            Results.OnMultiResult(walkDistance, isPassed);
    }
    if (isPassed && !way_.IsAlone()) Results.RefreshChampion();
}

Task<> MatchManager::OnLocalResult(Lockstep::Fixed walkDistance, bool isPassed) {
    simulation_.clear();
    co_await round_.Wait(Solo.LocalComplete(walkDistance));
    if (SoloGame::HasOwnEnd())
        End(BattleEnd::Played);
    else
        GameManager::Instance().ShowRoundResult(isPassed && !SoloGame::IsLate());
}

void MatchManager::OnRoundOver() {
    Results.passPlayerIds = Results.GetPassPlayer();
    Room.SetCustomProperties("PassPlayer", Results.passPlayerIds);
    if (!way_.IsAlone()) Results.RefreshChampion();
    simulation_.clear();
    // This mode, a match on the ice, has a single round.
    if (!way_.IsAlone() && GameGlobal::GameDataModule()->IsCuringMode()) End(BattleEnd::Played);
}

// ---- End

void MatchManager::EndRun() {
    round_.End();
    run_ = Run::None;
    simulation_.clear();
    Solo.End();
    UnloadCurScene();
    BattleRuns::Instance().Runners().ShutdownAll();
    FightModel::Instance().ResetCamera();
    static_cast<void>(ReturnMemory());
}

void MatchManager::End(BattleEnd why, const char* words) {
    const bool wasAlone = way_.IsAlone(), wasLoading = LoadsAlone();
    // Who has raced without a friend wonders where he was.
    if (why == BattleEnd::Played || why == BattleEnd::Left)
        for (const char* const differs : {kOtherProgram, kOtherData}) {
            const auto* const refused = Room.GetCustonProperties(differs);
            const auto* const user = refused != nullptr ? std::get_if<std::int32_t>(refused) : nullptr;
            if (user != nullptr && IsFriend(*user))
                FloatingTipsManager::Instance().ShowTipDialog("提示", differs, nullptr, nullptr, true);
        }
    // After a lost connection the player keeps his place in the room. In all other cases he leaves it, and
    // the game server is told unless it knows.
    if (why == BattleEnd::Called || why == BattleEnd::LoggedOut)
        Room.DropClient();
    else if (why != BattleEnd::CutOff)
        Room.OpLeaveRoom();
    if (way_.Phase() != BattlePhase::Home) {
        EndRun();
        Models.DisposeModelCache();
        way_.To(why == BattleEnd::CutOff ? BattlePhase::CutOff : BattlePhase::Home);
    }
    if (wasLoading && why != BattleEnd::Restarted) FloatingTipsManager::Instance().HideLoading();
    if (why != BattleEnd::Restarted && why != BattleEnd::LoggedOut)
        GameGlobal::Fire(EventConstants::OnExitBattle);
    switch (why) {
        case BattleEnd::Played:
            return wasAlone ? Solo.ShowEnd() : UIManager::Instance().OpenUI(UITag::GameChampion);
        case BattleEnd::Missed:
            UIManager::Instance().CloseIfOpen(UITag::Match);
            return FloatingTipsManager::Instance().Fire(words);
        case BattleEnd::Refused:
            for (const UITag tag : {UITag::Match, UITag::Loading}) UIManager::Instance().CloseIfOpen(tag);
            return FloatingTipsManager::Instance().ShowTipDialog("提示", words, nullptr, nullptr, true);
        default:
            return;
    }
}

void MatchManager::OnLocalGameOver() {
    if (IsOn() && way_.IsAlone()) End(BattleEnd::Played);
}

// ---- For the libraries below (IBattle)

bool MatchManager::IsRoundRunning() {
    return FightBase::FightState() == Simulation::EGameplayState::InProgress;
}

Engine::Handle<Engine::Camera> MatchManager::Camera() {
    const auto* const controller = FightBase::FightCtrl();
    return controller != nullptr && controller->Camera.Control ? controller->Camera.Control->RoleCamera()
                                                               : nullptr;
}

template MatchManager& Singleton<MatchManager>::Make();

}  // namespace Quen
