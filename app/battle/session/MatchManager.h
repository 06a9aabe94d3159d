#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "app/battle/runtime/TeachBase.h"
#include "app/battle/session/BattleModels.h"
#include "app/battle/session/BattleRoom.h"
#include "app/battle/session/StartData.h"
#include "app/core/ClientFollower.h"
#include "app/core/Singleton.h"
#include "app/core/Upstairs.h"
#include "simulation/model/ViewEvents.schema.h"

namespace Quen {

class GameComp;

// Which game somebody plays alone.
enum class MatchState { TimeSingle = 0, StorySingle = 1, Match = 2 };

// Leads the player through a battle: into the room where the others are, from round to round, out again, and
// back when the connection was lost. GameManager shows what happens between the rounds.
//
//     MatchManager& match = MatchManager::Instance();
//     match.Room.OpConnect([&] { match.Room.OpJoinRoom(); }, appId);    // with others
//     match.StartSingleGame(1002, nullptr, MatchState::TimeSingle);    // alone
class MatchManager : public Singleton<MatchManager>, public Varnis::ListenerOwner, private IBattle {
public:
    MatchManager();
    ~MatchManager() override;

    // ---- The way of a battle

    // Prepares what all battles have in common. Later calls do nothing until the next client.
    void InitConfig();
    void StartMultiGame();
    // `start` runs when the course is there.
    void StartSingleGame(int mapId, std::function<void()> start, MatchState state);
    // By GameManager, when a round has been shown.
    void OnRoundOver();

    bool IsSignle() const noexcept { return isSignle_; }
    const Simulation::RuntimeConfig& RuntimeConfig() const noexcept { return *start_.Config; }
    // The course is there, and the flight over it has not begun.
    bool IsFinishLoadSence = false;
    int BestShowTime = 6;  // both in seconds
    int RandomWaiting = 7;

    // ---- Results

    bool isSuccess = false;  // of the last round that was reported
    int rank = 0;
    std::vector<int> GetPassPlayer() const;
    // As they were at the end of the last round.
    std::vector<int> passPlayerIds;
    bool IsSuccess(int playId) const;
    int GetIntegralScore() const;

    int StoryPointId = 0;
    std::vector<int> StoryCompletedCondList;
    struct StoryResult {
        bool IsCleared = false;
        std::vector<int> Conditions;  // that are met
    };
    StoryResult GetStoryCompleteCond();
    bool IsCondCompleted(int condId) const;

    BattleRoom Room;
    BattleModels Models;

private:
    friend class GameComp;
    using GameMatchRoom = Varnis::Ref<Kavra::Data::Info::GameMatchRoomData>;
    using Life = std::weak_ptr<const void>;

    void Init() override;

    bool IsRoundRunning() override;
    Engine::Handle<Engine::Camera> Camera() override;

    // ---- The way of a battle (MatchManager.cpp)

    Varnis::Task<> BeginRound();
    Varnis::Task<> BeginSingleGame(int mapId, std::function<void()> start, MatchState state);
    // False when no round is left.
    bool RefreshConfig(const GameMatchRoom& room);
    void RefreshAI(const GameMatchRoom& room);
    void AddAvatars(const GameMatchRoom& room);
    void SetGameCallback();
    void TeachChangedAction(const Fight::TeachChangeData& change);
    void OnGameStarted(const Lockstep::Game& game);
    void OnRaceStarted();
    void LoadCourse(std::function<void()> start);
    void UnloadCurScene();
    Varnis::Task<> SceneLoadFinished();
    void CheckRun();

    // Ends the run with its course, and all that waits for it.
    void EndRun();
    // Ends a battle that was not played to its end.
    void TearDown();
    // The same, and tells it.
    void ExitBattle();
    void EndCallback();
    void OnLocalGameOver();
    void OnPlayerActiveExit();
    // Tells the player that he cannot play with the others.
    void TurnAway(const char* why);
    Varnis::Task<> FinishGuide();

    // ---- Results (MatchManagerResults.cpp)

    void OnMatchDataNotice(const Simulation::EventMatchDataNotice& notice);
    void OnPlayerResult(int uuid, Lockstep::Fixed walkDistance, bool isPassed);
    void OnMultiResult(Lockstep::Fixed walkDistance, bool isPassed);
    Varnis::Task<> OnLocalResult(bool isPassed);
    void RefreshChampion();
    void SendGameAccounts(bool isPassed);
    Varnis::Task<> LocalComplete();
    void OnTaskLocal();

    bool isSignle_ = false;
    StartData start_;
    std::string curSenceName_;

    // Whoever waits for something belongs to the round of then, and does nothing once that has ended.
    std::shared_ptr<const void> round_;
    bool isRunning_ = false;  // somebody has started a run, and nobody has ended it
    bool hasBegun_ = false;   // it has a frame
    std::string endedBecause_;

    std::vector<Varnis::Subscription> simulation_;
    Varnis::Subscription storyTask_;
    ClientFollower client_;
    ClientFollower localGame_;  // the end of a game that somebody plays alone

    // Of the player, in this round.
    struct Statistics {
        int SwoopCount = 0;
        int ForwardDistance = 0;
        int SpeedReborn = 0;
        int SpeedDown = 0;
        int TeamRaceScore = 0;
    };
    Statistics statistics_;
    double raceBegan_ = 0;   // in seconds of real time
    bool isNewRace_ = true;  // nothing was reported of it yet

    // Made before, so that it ends after this.
    Upstairs& upstairs_ = Upstairs::Instance();
};

}  // namespace Quen
