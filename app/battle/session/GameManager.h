#pragma once

#include <array>
#include <map>

#include "app/battle/session/BattleWay.h"
#include "app/battle/session/WeakOutShow.h"
#include "app/core/ClientFollower.h"
#include "app/core/Singleton.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "simulation/model/Enumerations.schema.h"

namespace Quen {

// Shows what happens around the races: the flight over the course, the best dressed player, the countdown,
// the results, and between two rounds the stands from which players fall. In each frame it derives the phase
// from the state of the battle. For each phase it opens and closes windows, moves the camera, and raises the
// client's event on which the display changes. Phases come at the same times on clients that show nothing.
class GameManager : public Singleton<GameManager>, public Varnis::ListenerOwner {
public:
    void Update();

    int CurGroundCount() const noexcept { return way_.Round(); }
    // Ends the race for the player, as passed or out. Only the first call in a round counts.
    void ShowRoundResult(bool isSuccess);

    // ---- For the results

    int CompletedRound = 0;  // how many rounds the player has passed
    Varnis::Ref<Kavra::Data::Info::GameMember> ChampionRuntimePlayer;
    // Second and third place of the last round; null where there is none.
    std::array<Varnis::Ref<Kavra::Data::Info::GameMember>, 2> RunnersUp;

    // ---- The stands, by user id

    using Stand = WeakOutShow::Stand;
    const std::map<int, Stand>& RolePlane() const noexcept { return weakOut_.RolePlane(); }
    void PreLoadWeakOut() { weakOut_.PreLoad(); }
    void Reset() { weakOut_.Dispose(); }

private:
    void Init() override;

    // The phase that follows from the state of the battle and its clock.
    BattlePhase Follow() const;
    // Whether everybody looks at the best dressed player before this round.
    bool ShowsBestDressed() const;
    // In seconds, while the battle waits for its start. Only for BestDressed and CountDown.
    float TimeTo(BattlePhase phase) const;
    void EndRound(float clock);
    void OnMultiGameOver();

    void Show(BattlePhase from, BattlePhase to);
    void AnnounceCourse() const;

    BattleWay& way_ = BattleWay::Instance();
    WeakOutShow weakOut_;
    ClientFollower client_;
};

}  // namespace Quen
