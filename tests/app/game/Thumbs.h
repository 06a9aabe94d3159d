#pragma once

#include "framework/uikit/player/Player.h"
#include "platform/window/ScriptedWindow.h"
#include "tests/app/game/Wishes.h"

namespace Quen {

// Runs a race by the controls on the screen: the left thumb drags the stick to where a CoursePlayer wants to
// go, the right one jumps, looks around where that is asked for, and uses the skill whenever there is one.
class Thumbs {
public:
    explicit Thumbs(const Kui::Player& player) : player_(player) {}

    // Jumps all the way, not only where it helps.
    bool Hops = false;

    // Call it before each frame. It lifts the left thumb when there is nothing to steer.
    void Steer() {
        const std::optional<Wishes> wishes = CanReach(kStick) ? Wishes::Of(runner_) : std::nullopt;
        if (!wishes) return Lift();
        // A touch beside the stick works, too, but the way from the stick's middle counts.
        const Kui::Vector2 middle = PixelOf("rockingBar");
        hasSteered_ = true;
        if (!std::exchange(holdsStick_, true)) Touch(middle, Window::FingerPhase::Began, 0);
        Touch(middle + wishes->Way * kPush, Window::FingerPhase::Moved, 0);
        if (wishes->Looks) LookAround();
        if (wishes->Jumps || Hops) TapIfThere(kJump);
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
    // Drags over several frames.
    void LookAround() {
        const Kui::Vector2 place = PixelOf("cameraRotateBtn") + Kui::Vector2(look_, 0);
        const bool begins = look_ == 0, ends = look_ > 3 * kPush;
        Touch(place,
              begins ? Window::FingerPhase::Began
              : ends ? Window::FingerPhase::Ended
                     : Window::FingerPhase::Moved,
              2);
        look_ = ends ? 0 : look_ + kPush;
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
    // The middle of a control in pixels from the bottom left.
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
    float look_ = 0;  // pixels that the drag has come so far
};

}  // namespace Quen
