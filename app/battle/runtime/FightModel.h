#pragma once

#include <map>
#include <string_view>
#include <vector>

#include "platform/engine/scene/SceneSingleton.h"
#include "platform/engine/view/Camera.h"
#include "platform/lockstep/run/Game.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// The battle behind its view. It starts runs and steps them in each frame, before everything that belongs to
// a course, and tells FightBase where they stand. It has the camera of all battles, which is off between
// them.
class FightModel final : public Global::Common::SceneSingleton<FightModel>, public Varnis::ListenerOwner {
public:
    static constexpr std::string_view kFullTypeName = "Fight.FightModel";
    using SceneSingleton::SceneSingleton;

    // The first round of a match, or of somebody who comes back, begins a run. Each later one goes on in it.
    void StartGame(int curGround, bool isReconnect);
    // As it stood before the first battle, and off.
    void ResetCamera();

    // What the view shows, never what the rules compute.
    void SetGameState(Simulation::EGameplayState state);
    void SetGameStateTime(float seconds);

    // User ids; empty without a match.
    std::vector<int> GetPassPlayerId(int curRound) const;
    // Of anybody who has taken part in this match. Null for nobody.
    const Simulation::RuntimePlayer* GetRuntimePlayerId(int uid) const;

private:
    void OnCreated() override;
    void OnUpdate() override;

    void OnGameStarted(Lockstep::Game& game);
    void OnGameDestroyed(Lockstep::Game& game);

    Engine::Handle<Engine::Camera> mainCamera_;
    int curRound_ = 0;
};

}  // namespace Fight
