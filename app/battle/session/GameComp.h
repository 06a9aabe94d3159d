#pragma once

#include "platform/engine/scene/Component.h"

namespace Quen {

// Steps the session in each frame: what the round shows, and the room. A match begins when all people are in
// the room, or have kept the others waiting for ten seconds.
class GameComp final : public Engine::Component {
public:
    using Component::Component;

private:
    void OnUpdate() override;
    bool IsRoomReady();

    float deltaTime_ = 0;
    double waited_ = 0;  // in the room, in seconds
};

}  // namespace Quen
