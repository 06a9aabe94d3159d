#pragma once

#include <cmath>
#include <numbers>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/InputBase.h"
#include "app/battle/view/FightController.h"
#include "framework/uikit/player/Player.h"
#include "platform/lockstep/run/Game.h"
#include "platform/window/ScriptedWindow.h"
#include "simulation/headless/CoursePlayer.h"

namespace Quen {

// Runs a race by the controls on the screen: the left thumb drags the stick to where a CoursePlayer wants to
// go, the right one jumps, and uses the skill whenever there is one.
class Thumbs {
public:
    explicit Thumbs(const Kui::Player& player) : player_(player) {}

    // Jumps all the way, and not only where it helps.
    bool Hops = false;

    // Before each frame. Does nothing when there is nothing to steer.
    void Steer() {
        const auto* const controller = Fight::FightBase::FightCtrl();
        if (Fight::FightBase::FightState() != Simulation::EGameplayState::InProgress || !controller ||
            !controller->Game() || controller->Game()->LocalPlayers().empty() || !CanReach(kStick))
            return Lift();
        const auto& frame = static_cast<const Simulation::Frame&>(*controller->Game()->PredictedFrame());
        const Simulation::Input wish = runner_.Play(frame, controller->Game()->LocalPlayers().front());

        // The stick goes by what the camera sees.
        const float turn =
            Fight::FightBase::Inst()->Input().CameraAngleAxisY * std::numbers::pi_v<float> / 180;
        const float x = wish.Direction.X.ToFloat(), z = wish.Direction.Y.ToFloat();
        const Kui::Vector2 way(x * std::cos(turn) - z * std::sin(turn),
                               x * std::sin(turn) + z * std::cos(turn));
        const Kui::Vector2 middle = PixelOf(kStick);
        hasSteered_ = true;
        if (!std::exchange(holdsStick_, true)) Touch(middle, Window::FingerPhase::Began, 0);
        Touch(middle + way * kPush, Window::FingerPhase::Moved, 0);
        if (wish.Jump || Hops) TapIfThere(kJump);
        TapIfThere(kSkill);
    }

    // Whether the controls were ever within reach.
    bool HasSteered() const noexcept { return hasSteered_; }

private:
    static constexpr const char* kStick = "rockingTouchBtn";
    static constexpr const char* kJump = "jumpBtn";
    static constexpr const char* kSkill = "gameSkillBtn";
    static constexpr float kPush = 60;  // pixels

    void Lift() {
        if (std::exchange(holdsStick_, false)) Touch({}, Window::FingerPhase::Ended, 0);
    }
    void TapIfThere(const char* control) {
        if (!CanReach(control)) return;
        Touch(PixelOf(control), Window::FingerPhase::Began, 1);
        Touch(PixelOf(control), Window::FingerPhase::Ended, 1);
    }
    bool CanReach(const char* control) const {
        try {
            return player_.WhatIsInTheWay(player_.Find(control)).empty();
        } catch (const Varnis::InvalidOperationException&) {
            return false;
        }
    }
    // From the bottom left.
    Kui::Vector2 PixelOf(const char* control) const {
        const auto node = player_.Find(control);
        const Kui::Vector2 pixel = node->ToScreen(node->Size() * 0.5F);
        return {pixel.X, static_cast<float>(Engine::Application::Current().Window().Size().Y) - pixel.Y};
    }
    static void Touch(const Kui::Vector2& pixel, Window::FingerPhase phase, int finger) {
        dynamic_cast<Window::ScriptedWindow&>(Engine::Application::Current().Window())
            .Touch(pixel, phase, finger);
    }

    const Kui::Player& player_;
    Simulation::CoursePlayer runner_;
    bool holdsStick_ = false, hasSteered_ = false;
};

}  // namespace Quen
