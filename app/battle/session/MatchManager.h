#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/battle/runtime/TeachBase.h"
#include "app/battle/session/BattleModels.h"
#include "app/battle/session/BattleRoom.h"
#include "app/battle/session/BattleWay.h"
#include "app/battle/session/RaceResults.h"
#include "app/battle/session/SoloGame.h"
#include "app/battle/session/StartData.h"
#include "app/core/ClientFollower.h"
#include "app/core/Singleton.h"
#include "app/core/Upstairs.h"
#include "client/rounds/Rounds.h"
#include "framework/core/threading/Stay.h"

namespace Quen {

class GameComp;

// Leads the player through a battle: from the match room, or the start of a game that is played alone, to the
// course, from round to round, and out again. BattleWay knows the present phase, and GameManager shows what
// happens around the races.
//
//     MatchManager& match = MatchManager::Instance();
//     match.Room.OpConnect([&] { match.Room.OpJoinRoom(); }, appId);    // with others
//     match.StartSingleGame(1002, nullptr, MatchState::TimeSingle);    // alone
class MatchManager : public Singleton<MatchManager>, public Varnis::ListenerOwner, private IBattle {
public:
    MatchManager();
    ~MatchManager() override;

    // ---- The way of a battle

    // Prepares what all battles have in common. Does nothing more until there is a new FightBase.
    void InitConfig();
    void StartMultiGame();
    // Begins a game that is played alone. `start` runs when the course is loaded; it may be null.
    void StartSingleGame(int mapId, std::function<void()> start, MatchState state);
    // A race alone against the clock; the game server measures the time as well. Does nothing while the same
    // race already loads.
    void StartTimeTrial(int mapId);
    // A game at a point of the story. Does nothing while the same one already loads.
    void StartStory(std::int32_t pointId);
    // Begins the present game against the clock or of the story again.
    void StartAgain();
    // Ends a game that is played alone if it still loads. Does nothing later.
    void GiveUpLoading();
    // GameManager calls this when a round and all that follows it have been shown.
    void OnRoundOver();
    // Every battle ends here, whatever its phase. `words` tell the player why; Missed and Refused need them.
    void End(BattleEnd why, const char* words = nullptr);

    // True from the moment at which the first course loads until the player is home again, also in games that
    // are played alone.
    bool IsOn() const noexcept { return !way_.IsIn({BattlePhase::Home, BattlePhase::Entering}); }
    bool IsSignle() const noexcept { return way_.IsAlone(); }
    // The course is loaded, and the flight over it has not begun.
    bool IsFinishLoadSence() const;
    const Simulation::RuntimeConfig& RuntimeConfig() const noexcept { return *start_.Config; }
    static constexpr int BestShowTime = Kavra::Rounds::kTimeForRunners;  // in seconds, like RandomWaiting
    int RandomWaiting = 7;

    // ---- Its parts

    BattleRoom Room;      // the connection with the other players
    RaceResults Results;  // in matches with others
    SoloGame Solo;        // games that are played alone: the story, time trials, the tutorial
    BattleModels Models;  // figures of all players

private:
    friend class GameComp;
    using GameMatchRoom = Varnis::Ref<Kavra::Data::Info::GameMatchRoomData>;

    void Init() override;

    bool IsRoundRunning() override;
    Engine::Handle<Engine::Camera> Camera() override;

    // ---- The way of a battle

    Varnis::Task<> BeginRound();
    Varnis::Task<> BeginSingleGame(int mapId, std::function<void()> start, MatchState state);
    // False when no round is left.
    bool RefreshConfig(const GameMatchRoom& room);
    void RefreshAI(const GameMatchRoom& room);
    void AddAvatars(const GameMatchRoom& room);
    void SetGameCallback();
    void OnReconnected();
    void TeachChangedAction(const Fight::TeachChangeData& change);
    void OnGameStarted(const Lockstep::Game& game);
    void OnGameDestroyed(const Lockstep::Game& game);
    void OnRaceStarted();
    void LoadCourse(std::function<void()> start);
    void UnloadCurScene();
    void SceneLoadFinished();
    bool LoadsAlone() const { return way_.IsAlone() && way_.Phase() == BattlePhase::Loading; }
    void CheckRun();
    void OnPlayerResult(int userId, Lockstep::Fixed walkDistance, bool isPassed);
    Varnis::Task<> OnLocalResult(Lockstep::Fixed walkDistance, bool isPassed);

    // Ends the run with its course, and all that waits for it.
    void EndRun();
    void OnLocalGameOver();
    void OnPlayerActiveExit() { End(BattleEnd::Left); }

    BattleWay& way_ = BattleWay::Instance();
    StartData start_;
    std::string curSenceName_;

    Varnis::Stay round_;
    enum class Run { None, Begins, HasFrame } run_ = Run::None;  // how far the last run has come
    std::string endedBecause_;

    std::vector<Varnis::Subscription> simulation_;
    Varnis::Subscription runEnds_;
    ClientFollower client_;

    // Held here, so that it is created before this singleton and destroyed after it.
    Upstairs& upstairs_ = Upstairs::Instance();
};
extern template MatchManager& Singleton<MatchManager>::Make();

}  // namespace Quen
