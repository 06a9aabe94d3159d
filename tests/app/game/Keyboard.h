#pragma once

#include <set>

#include "platform/window/ScriptedWindow.h"
#include "tests/app/game/Wishes.h"

namespace Quen {

// Runs a race by nothing but keys.
class Keyboard {
public:
    // Call it before each frame. It releases all keys when there is nothing to steer.
    void Steer() {
        using Window::Key;
        const std::optional<Wishes> wishes = Wishes::Of(runner_);
        const Kui::Vector2 way = wishes ? wishes->Way : Kui::Vector2();
        // Beyond this share of the way, a second key helps: two keys together lead half way between them.
        constexpr float kHalf = 0.38F;
        Hold(Key::D, way.X > kHalf);
        Hold(Key::A, way.X < -kHalf);
        Hold(Key::W, way.Y > kHalf);
        Hold(Key::S, way.Y < -kHalf);
        Hold(Key::R, wishes && wishes->Looks);
        if (wishes && wishes->Jumps) TheWindow().Strike(Key::Space);
    }

private:
    void Hold(Window::Key key, bool isHeld) {
        if (held_.contains(key) == isHeld) return;
        if (isHeld) {
            held_.insert(key);
            TheWindow().Press(key);
        } else {
            held_.erase(key);
            TheWindow().Release(key);
        }
    }
    static Window::ScriptedWindow& TheWindow() {
        return dynamic_cast<Window::ScriptedWindow&>(Engine::Application::Current().Window());
    }

    Simulation::CoursePlayer runner_;
    std::set<Window::Key> held_;
};

}  // namespace Quen
