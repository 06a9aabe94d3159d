#pragma once

#include <map>
#include <string_view>
#include <vector>

#include "app/battle/runtime/Services.h"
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

    // The first round of a match, or of somebody who comes back, begins a run. Each later one goes on in it:
    // it is announced here, and begins as soon as player data arrive for it. FightInfo tells what it is.
    void StartGame(int curGround, bool isReconnect);
    // As it stood before the first battle, and off.
    void ResetCamera();

    // What the view shows until the next frame, never what the rules compute.
    void SetGameState(Simulation::EGameplayState state);
    void SetGameStateTime(float seconds);

    // User ids; empty without a match.
    std::vector<int> GetPassPlayerId(int curRound) const;
    // Of anybody who has taken part in this match. Null for nobody; good until the next frame.
    const Simulation::RuntimePlayer* GetRuntimePlayerId(int uid) const;

private:
    void OnCreated() override;
    void OnUpdate() override;

    void OnGameStarted(Lockstep::Game& game);
    void OnGameDestroyed(Lockstep::Game& game);
    void RememberPlayers();

    struct Pose {
        Engine::Vector3 Position;
        Engine::Quaternion Rotation;
    };

    // Both null on a client that shows nothing.
    ObjectHandle container_;
    Engine::Handle<Engine::Camera> mainCamera_;
    Pose containerStart_;
    Pose cameraStart_;
    std::uint32_t cullMask_ = 0;
    std::map<int, Simulation::RuntimePlayer> formerPlayers_;  // of the rounds before, by user id
};

}  // namespace Fight
