#pragma once

#include "platform/engine/scene/Component.h"

namespace Quen {

// Updates GameManager and the room of the match once a frame. Begins a match when all people are in the room,
// or three seconds after this client has joined it.
class GameComp final : public Engine::Component {
public:
    using Component::Component;

private:
    void OnUpdate() override;
    bool IsRoomReady();

    float deltaTime_ = 0;
    double waited_ = 0;  // seconds since this client joined the room
};

}  // namespace Quen
