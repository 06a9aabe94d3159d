#pragma once

#include "platform/engine/scene/Component.h"
#include "platform/lockstep/run/Game.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// The match that a loaded course shows, and the player who is watched in it. FightController derives from it
// and adds the view.
//
// `userId` tells which player. `playerRef` is his number among the runners of this match.
class WatchedCourse : public Engine::Component {
public:
    using Component::Component;

    // The loaded course; null when there is none. While the next course loads there can be two: this is the
    // newer one.
    static WatchedCourse* Current();

    // ---- Who is watched

    // Whether the local player takes part in this round. If not, he only watches.
    bool IsJoin() const noexcept { return isJoin_; }
    int curLookPlayerIndex = -1;  // -1 for nobody
    int curLookUUID = -1;
    int localPlayerIndex = -1;
    Lockstep::EntityRef LocalPlayerRef;
    // Whether this is the watched player.
    bool IsLocalPlayer(int playerRef) const noexcept { return playerRef == curLookPlayerIndex; }
    // The watched player's role in the predicted frame. Null for nobody; look it up anew in each frame.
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
