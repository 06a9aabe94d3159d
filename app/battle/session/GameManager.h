#pragma once

#include <array>
#include <map>

#include "app/battle/session/WeakOutShow.h"
#include "app/core/ClientFollower.h"
#include "app/core/Singleton.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "simulation/model/Enumerations.schema.h"

namespace Quen {

enum class Game_State {
    Play_Free_Camera = 0,
    Count_Down = 1,
    Show_Best_Decoration = 2,
    Game_Watch = 3,
    Out_Show = 4,
    Camera_Effect = 5
};

// Leads through what one sees around the race: the flight over the course, the best dressed, the count-down,
// the results, and between two rounds the stands from which people fall. It follows the battle in each frame
// and tells the client's events, on which the display changes. They come at the same times whether anything
// is shown or not.
class GameManager : public Singleton<GameManager>, public Varnis::ListenerOwner {
public:
    void Update();
    // Before a match, and behind each battle.
    void Reset();
    void SetState(Game_State state);

    int CurGroundCount = 0;  // the round, from 0
    // The first one of a round counts.
    void ShowRoundResult(bool isSuccess);
    void ResetResultTime() { showGroundResultTime_ = 0; }

    // ---- For the results

    int CompletedRound = 0;  // in which the player had his last result
    Varnis::Ref<Kavra::Data::Info::GameMember> ChampionRuntimePlayer;
    // Second and third in the last round; null for nobody.
    std::array<Varnis::Ref<Kavra::Data::Info::GameMember>, 2> RunnersUp;

    // ---- The stands, by user id

    using Stand = WeakOutShow::Stand;
    const std::map<int, Stand>& RolePlane() const noexcept { return weakOut_.RolePlane(); }
    void PreLoadWeakOut() { weakOut_.PreLoad(); }

private:
    using EGameplayState = Simulation::EGameplayState;

    void Init() override;

    void WaitForStart(float clock);
    bool HasSeenResult(double seconds) const;
    void EndRound(float clock);
    // Whether the stands of those who are out still have the stage.
    bool ShowWeakOut(float clock);
    void TellChange(EGameplayState state);
    void OnGameRoundOver();
    void OnMultiGameOver();

    bool isShowCountDown_ = false;
    bool isShowedBestDecoration_ = false;
    bool isOver_ = false;              // the end of the round was told
    bool isWeakOut_ = false;           // the stands have the stage
    double showGroundResultTime_ = 0;  // in real time; 0 for none in this round
    EGameplayState lastGamestate_{};
    WeakOutShow weakOut_;
    ClientFollower client_;
};

}  // namespace Quen
