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

// Leads through what one sees around the race: the flight over the course, the best dressed, the count-down,
// the results, and between two rounds the stands from which people fall. It follows the battle in each frame,
// and for each phase does what belongs to it: windows, the camera, and the client's event on which the
// display changes. They come at the same times whether anything is shown or not.
class GameManager : public Singleton<GameManager>, public Varnis::ListenerOwner {
public:
    void Update();

    int CurGroundCount() const noexcept { return way_.Round(); }
    // The first one of a round counts.
    void ShowRoundResult(bool isSuccess);

    // ---- For the results

    int CompletedRound = 0;  // in which the player had his last result
    Varnis::Ref<Kavra::Data::Info::GameMember> ChampionRuntimePlayer;
    // Second and third in the last round; null for nobody.
    std::array<Varnis::Ref<Kavra::Data::Info::GameMember>, 2> RunnersUp;

    // ---- The stands, by user id

    using Stand = WeakOutShow::Stand;
    const std::map<int, Stand>& RolePlane() const noexcept { return weakOut_.RolePlane(); }
    void PreLoadWeakOut() { weakOut_.PreLoad(); }
    void Reset() { weakOut_.Dispose(); }

private:
    void Init() override;

    // Where the player is by now, as the battle and its clock tell.
    BattlePhase Follow() const;
    void EndRound(float clock);
    void OnMultiGameOver();

    void Show(BattlePhase from, BattlePhase to);
    void AnnounceCourse() const;

    BattleWay& way_ = BattleWay::Instance();
    WeakOutShow weakOut_;
    ClientFollower client_;
};

}  // namespace Quen
