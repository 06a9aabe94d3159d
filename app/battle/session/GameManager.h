#pragma once

#include <map>

#include "app/core/ClientFollower.h"
#include "app/core/Singleton.h"
#include "platform/engine/scene/GameObject.h"
#include "protocol/messages/match/MatchRooms.schema.h"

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
// and tells the client's events, on which the display changes.
class GameManager : public Singleton<GameManager>, public Varnis::ListenerOwner {
public:
    void Update();
    void Reset();
    void SetState(Game_State state);

    int CurGroundCount = 0;  // the round, from 0
    void ShowRoundResult(bool isSuccess);
    void ResetResultTime();

    // ---- For the results

    int CompletedRound = 0;  // in which the player had his last result
    Varnis::Ref<Kavra::Data::Info::GameMember> ChampionRuntimePlayer;

    // ---- The stands, by user id

    struct Stand {
        Engine::Handle<Engine::GameObject> Plane;
        Engine::Handle<Engine::GameObject> Model;
    };
    const std::map<int, Stand>& RolePlane() const noexcept { return rolePlane_; }
    void PreLoadWeakOut();

private:
    void Init() override;

    std::map<int, Stand> rolePlane_;
    ClientFollower client_;
};

}  // namespace Quen
