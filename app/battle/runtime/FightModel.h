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

// Starts the runs of battles, steps them once a frame before the components of a course are updated, and
// keeps FightStatus up to date. Owns the camera of all battles, which is off between them.
class FightModel final : public Global::Common::SceneSingleton<FightModel>, public Varnis::ListenerOwner {
public:
    static constexpr std::string_view kFullTypeName = "Fight.FightModel";
    using SceneSingleton::SceneSingleton;

    // Starts the round `curGround`, counted from 0, with the values in FightInfo. The first round of a match
    // and the first one after a reconnect begin a new run. A later round continues the run: it is announced
    // here, and begins as soon as player data for it arrive.
    void StartGame(int curGround, bool isReconnect);
    // Moves the camera back to where it was before the first battle, and switches it off.
    void ResetCamera();

    // Change what FightBase tells until the next frame. The rules are not affected.
    void SetGameState(Simulation::EGameplayState state);
    void SetGameStateTime(float seconds);

    // User ids of the players who have passed the round `curRound`. Empty without a match.
    std::vector<int> GetPassPlayerId(int curRound) const;
    // Data of a player of this match, also of one who is out, by user id. Null for an unknown id; valid until
    // the next frame.
    const Simulation::RuntimePlayer* GetRuntimePlayerId(int userId) const;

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
    std::map<int, Simulation::RuntimePlayer> formerPlayers_;  // players of earlier rounds, by user id
};

}  // namespace Fight
