/*
 * Turns presses and releases into sets that answer the same way for a whole frame. BeginFrame must
 * run before the frame's presses and releases, because it moves a release that had to wait in
 * leaving_ to wentUp_.
 */
#include "platform/engine/input/Buttons.h"

namespace Engine {

void Buttons::BeginFrame() noexcept {
    wentDown_.reset();
    wentUp_ = leaving_;
    held_ &= ~leaving_;
    leaving_.reset();
}

void Buttons::Press(Window::Key key) noexcept {
    const std::size_t index = Index(key);
    if (index == 0) return;
    if (!held_[index]) wentDown_.set(index);
    held_.set(index);
    // A key pressed again before its delayed release simply stays held.
    leaving_.reset(index);
}

void Buttons::Release(Window::Key key) noexcept {
    const std::size_t index = Index(key);
    if (!held_[index]) return;
    if (wentDown_[index]) {
        leaving_.set(index);
    } else {
        held_.reset(index);
        wentUp_.set(index);
    }
}

void Buttons::ReleaseAll() noexcept {
    leaving_ |= held_ & wentDown_;
    wentUp_ |= held_ & ~wentDown_;
    held_ &= wentDown_;
}

}  // namespace Engine
