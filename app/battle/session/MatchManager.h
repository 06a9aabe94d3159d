#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "app/battle/runtime/FightInfo.h"
#include "app/battle/session/BattleModels.h"
#include "app/core/ClientFollower.h"
#include "app/core/Singleton.h"
#include "app/core/Upstairs.h"
#include "framework/rooms/client/RoomClient.h"
#include "simulation/model/ViewEvents.schema.h"

namespace Quen {

class GameComp;

// Which game somebody plays alone.
enum class MatchState { TimeSingle = 0, StorySingle = 1, Match = 2 };
enum class Client_State { None = 0, InGame = 1 };

// Leads the player through a battle: into the room where the others are, from round to round, out again, and
// back when the connection was lost. GameManager shows what happens between the rounds.
//
//     MatchManager& match = MatchManager::Instance();
//     match.OpConnect([&] { match.OpJoinRoom(); }, appId);    // with others
//     match.StartSingleGame(1002, nullptr, MatchState::TimeSingle);    // alone
class MatchManager : public Singleton<MatchManager>, public Varnis::ListenerOwner, private IBattle {
public:
    MatchManager();
    ~MatchManager() override;

    // ---- The room

    // `call` runs as soon as the player is at the server, in which rooms are.
    void OpConnect(std::function<void()> call, const std::string& appId);
    void OpCreateRoom();
    void OpJoinRoom();
    void OpLeaveRoom();
    // Null outside of matches.
    std::unique_ptr<Varnis::Rooms::RoomClient> Client;
    void SetCustomProperties(const std::string& key, const Varnis::Rooms::Property& value);
    // Null when nobody has written it.
    const Varnis::Rooms::Property* GetCustonProperties(const std::string& key) const;
    // People in the match room.
    int GetNotAICount() const;

    // ---- The way of a battle

    // Prepares what all battles have in common. Later calls do nothing until the next client.
    void InitConfig();
    void StartMultiGame();
    // `start` runs when the course is there.
    void StartSingleGame(int mapId, std::function<void()> start, MatchState state);
    // By GameManager, when a round has been shown.
    void OnRoundOver();

    bool IsSignle() const noexcept { return isSignle_; }
    bool IsReconnect() const noexcept { return isReconnect_; }
    Client_State ClientState = Client_State::None;
    const Simulation::RuntimeConfig& RuntimeConfig() const noexcept { return *config_; }
    // The course is there, and the flight over it has not begun.
    bool IsFinishLoadSence = false;
    int BestShowTime = 6;  // both in seconds
    int RandomWaiting = 7;

    // ---- Results

    bool isSuccess = false;  // of the last round that was reported
    int rank = 0;
    std::vector<int> GetPassPlayer() const;
    // As they were at the end of the last round.
    const std::vector<int>& GetPassPlayerIds() const noexcept { return passPlayerIds_; }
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

    BattleModels Models;

private:
    friend class GameComp;

    void Init() override;

    bool IsRoundRunning() override;
    Engine::Handle<Engine::Camera> Camera() override;

    bool isSignle_ = false;
    bool isReconnect_ = false;
    std::vector<int> passPlayerIds_;
    std::shared_ptr<Simulation::RuntimeConfig> config_;
    ClientFollower client_;
};

}  // namespace Quen
