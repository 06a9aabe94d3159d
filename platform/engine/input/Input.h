#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "platform/engine/input/Buttons.h"
#include "platform/engine/input/Fingers.h"
#include "platform/window/Event.h"

namespace Engine {

// Keys, axes and fingers, the same throughout a frame. Ask Application::Current().Input():
//
//     const float sideways = input.Axis("Horizontal");
//     if (input.WentDown("Jump") || input.WentDown(Window::Key::Escape)) Jump();
//
// Pixels count from the bottom left. When the window loses the focus, all keys and fingers are released.
class Input {
public:
    // Begins a frame, `seconds` after the last one, with the events that arrived in the window. `isTyping` is
    // true when typed keys belong to a text.
    void BeginFrame(std::vector<Window::Event> arrived, bool isTyping, double seconds);

    // Keyboard, mouse and game pad together:
    //     "Horizontal", "Vertical"   from -1 to 1, to the right and forward
    //     "Mouse X", "Mouse Y"       how far the mouse moved in this frame: 1 for ten pixels
    //     "Mouse ScrollWheel"        how far the wheel was turned away from the player: 1 for a notch
    // Throws std::invalid_argument for any other name.
    float Axis(std::string_view name) const;

    // Buttons are "Jump" and "Skill_0"; other names throw std::invalid_argument. While text is typed, newly
    // pressed keys belong to the text, except F1 to F12.
    bool IsHeld(Window::Key key) const noexcept { return buttons_.IsHeld(key); }
    bool WentDown(Window::Key key) const noexcept { return buttons_.WentDown(key); }
    bool WentUp(Window::Key key) const noexcept { return buttons_.WentUp(key); }
    bool IsHeld(std::string_view button) const;
    bool WentDown(std::string_view button) const;
    bool WentUp(std::string_view button) const;

    // The place of the mouse, or of the finger that came first.
    const Varnis::Geometry::Vector2& Pointer() const noexcept { return pointer_; }
    // In the order in which the fingers came down.
    const std::vector<Finger>& Fingers() const noexcept { return fingers_.All(); }

    // All events of this frame, for code that needs their order, typed text or the repeats of a held key.
    const std::vector<Window::Event>& Arrived() const noexcept { return arrived_; }

private:
    void Apply(const Window::KeyChange& change);
    void Apply(const Window::PointerMove& move);
    void Apply(const Window::WheelTurn& turn);
    void Apply(const Window::FingerChange& change);
    void Apply(const Window::StickMove& move);
    void Apply(const Window::FocusChange& change);
    void Apply(const Window::TextTyped&) {}
    void Apply(const Window::TextUnfinished&) {}
    void Apply(const Window::CloseWish&) {}
    void Apply(const Window::MemoryShortage&) {}

    std::vector<Window::Event> arrived_;
    bool isTyping_ = false;
    Buttons buttons_;
    Engine::Fingers fingers_;
    std::optional<std::int64_t> pointingFinger_;
    Varnis::Geometry::Vector2 pointer_;
    Varnis::Geometry::Vector2 mouse_;  // its way in this frame, in pixels; the right stick moves it too
    float wheel_ = 0;
    Varnis::Geometry::Vector2 leftStick_;
    Varnis::Geometry::Vector2 rightStick_;
};

}  // namespace Engine
