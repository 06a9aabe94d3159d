#pragma once

#include "platform/engine/scene/Component.h"
#include "platform/lockstep/run/Game.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// The match that a loaded course shows, and who is watched in it. The view adds the rest, as a
// FightController.
//
// Players are meant by their number in the match (playerRef) or by their user id (uuid).
class WatchedCourse : public Engine::Component {
public:
    using Component::Component;

    // While the next course loads there can be two; this is the younger one. Null when none is there.
    static WatchedCourse* Current();

    // ---- Who is watched

    // Whether the local player runs in this round. Whoever is out only looks on.
    bool IsJoin() const noexcept { return isJoin_; }
    int curLookPlayerIndex = -1;  // -1 as long as nobody is
    int curLookUUID = -1;
    int localPlayerIndex = -1;
    Lockstep::EntityRef LocalPlayerRef;
    // Whether this is the watched player.
    bool IsLocalPlayer(int playerRef) const noexcept { return playerRef == curLookPlayerIndex; }
    // As predicted. Null for nobody; look it up anew in each frame.
    const Simulation::Role* LocalRole() const;

    // ---- The match. Null without one.

    Lockstep::Game* Game() const noexcept { return game_; }
    const Simulation::Frame* VerifiedFrame() const;
    const Simulation::Frame* PredictedFrame() const;

protected:
    Lockstep::Game* game_ = nullptr;
    bool isJoin_ = false;
};

}  // namespace Fight
