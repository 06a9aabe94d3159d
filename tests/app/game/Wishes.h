#pragma once

#include <cmath>
#include <numbers>
#include <optional>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/InputBase.h"
#include "app/battle/view/FightController.h"
#include "framework/uikit/nodes/Component.h"
#include "platform/lockstep/run/Game.h"
#include "simulation/headless/CoursePlayer.h"

namespace Quen {

// What a CoursePlayer, who knows the course, wants to do now, in the directions of the camera.
struct Wishes {
    Kui::Vector2 Way;  // to the right and ahead
    bool Jumps = false;
    bool Looks = false;  // around, since the tutorial asks for it

    // Null when there is no runner to steer.
    static std::optional<Wishes> Of(Simulation::CoursePlayer& runner) {
        const auto* const controller = Fight::FightBase::FightCtrl();
        if (Fight::FightBase::FightState() != Simulation::EGameplayState::InProgress || !controller ||
            !controller->Game() || controller->Game()->LocalPlayers().empty())
            return {};
        const auto& frame = static_cast<const Simulation::Frame&>(*controller->Game()->PredictedFrame());
        const Simulation::Input wish = runner.Play(frame, controller->Game()->LocalPlayers().front());
        const float turn =
            Fight::FightBase::Inst()->Input().CameraAngleAxisY * std::numbers::pi_v<float> / 180;
        const float x = wish.Direction.X.ToFloat(), z = wish.Direction.Y.ToFloat();
        const auto* const teach = frame.TryGetSingleton<Simulation::Teach>();
        return Wishes{
            .Way = {x * std::cos(turn) - z * std::sin(turn), x * std::sin(turn) + z * std::cos(turn)},
            .Jumps = wish.Jump.IsDown(),
            .Looks = teach && teach->mainTeachData.teachType == Simulation::TeachType::Camera};
    }
};

}  // namespace Quen
