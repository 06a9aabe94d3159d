#pragma once

#include <functional>
#include <memory>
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

namespace Quen {

class GameComp;

// Leads the player through a battle: from the room or the start of a game for one to the course, from round
// to round, and out again. BattleWay knows where he is on it. The parts of this do the rest, and GameManager
// shows what happens around the races.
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
    // Against the clock, which the game server keeps, too. Does nothing when it is on its way already.
    void StartTimeTrial(int mapId);
    // A place of the story. Does nothing either when it is on its way.
    void StartStory(std::int32_t pointId);
    // What he plays alone, from its beginning.
    void StartAgain();
    // Whoever leaves before his game alone has begun does not play it.
    void GiveUpLoading();
    // By GameManager, when a round has been shown.
    void OnRoundOver();
    // The one way out of all battles. `words` tell whoever cannot play why.
    void End(BattleEnd why, const char* words = nullptr);

    // From the announcement of the first course until the results, also alone.
    bool IsOn() const noexcept { return !way_.IsIn({BattlePhase::Home, BattlePhase::Entering}); }
    bool IsSignle() const noexcept { return way_.IsAlone(); }
    // The course is there, and the flight over it has not begun.
    bool IsFinishLoadSence() const;
    const Simulation::RuntimeConfig& RuntimeConfig() const noexcept { return *start_.Config; }
    static constexpr int BestShowTime = Kavra::Rounds::kTimeForRunners;  // both in seconds
    int RandomWaiting = 7;

    // ---- Its parts

    BattleRoom Room;      // with the others, and the way back into it
    RaceResults Results;  // in matches with others
    SoloGame Solo;        // the story, the clock and the tutorial
    BattleModels Models;  // of all who take part

private:
    friend class GameComp;
    using GameMatchRoom = Varnis::Ref<Kavra::Data::Info::GameMatchRoomData>;
    using Life = std::weak_ptr<const void>;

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
    void OnPlayerResult(int uuid, Lockstep::Fixed walkDistance, bool isPassed);
    Varnis::Task<> OnLocalResult(Lockstep::Fixed walkDistance, bool isPassed);

    // Ends the run with its course, and all that waits for it.
    void EndRun();
    void OnLocalGameOver();
    void OnPlayerActiveExit() { End(BattleEnd::Left); }

    BattleWay& way_ = BattleWay::Instance();
    StartData start_;
    std::string curSenceName_;

    // Whoever waits for something belongs to the round of then, and does nothing once that has ended.
    std::shared_ptr<const void> round_;
    enum class Run { None, Begins, HasFrame } run_ = Run::None;  // until somebody here ends it
    std::string endedBecause_;

    std::vector<Varnis::Subscription> simulation_;
    Varnis::Subscription runEnds_;
    ClientFollower client_;

    // Made before, so that it ends after this.
    Upstairs& upstairs_ = Upstairs::Instance();
};

}  // namespace Quen
