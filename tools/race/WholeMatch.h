#pragma once

#include <memory>

#include "app/game/HomeServer.h"
#include "framework/uikit/player/Player.h"
#include "platform/engine/scene/Component.h"
#include "tools/race/Autopilot.h"

namespace Race {

// Logs the client in to a server of its own and looks for a match, by the same taps as a player. After that,
// everything is as in the game.
class WholeMatch final : public Engine::Component {
public:
    WholeMatch(Engine::GameObject& object, Quen::HomeServer& home) : Component(object), home_(home) {}

private:
    void OnUpdate() override;

    bool TryLogIn();
    bool TryLookForMatch();

    Quen::HomeServer& home_;
    Autopilot autopilot_;
    enum class Step { LogIn, LookForMatch, Play } step_ = Step::LogIn;
};

}  // namespace Race
