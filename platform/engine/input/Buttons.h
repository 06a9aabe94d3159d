#pragma once

#include <bitset>

#include "platform/window/Key.h"

namespace Engine {

// Which keys went down, are held and went up in a frame. A key that is pressed and released within one frame
// counts as held in it and goes up in the next, so that code which asks once a frame does not miss it.
class Buttons {
public:
    void BeginFrame() noexcept;
    void Press(Window::Key key) noexcept;
    void Release(Window::Key key) noexcept;
    void ReleaseAll() noexcept;

    bool IsHeld(Window::Key key) const noexcept { return held_[Index(key)]; }
    bool WentDown(Window::Key key) const noexcept { return wentDown_[Index(key)]; }
    bool WentUp(Window::Key key) const noexcept { return wentUp_[Index(key)]; }

private:
    using Set = std::bitset<Window::KeyCount>;
    // Numbers that are no key become Key::None, which is never pressed.
    static std::size_t Index(Window::Key key) noexcept {
        return key < Window::Key::Count ? static_cast<std::size_t>(key) : 0;
    }

    Set held_;
    Set wentDown_;
    Set wentUp_;
    Set leaving_;  // go up in the next frame
};

}  // namespace Engine
