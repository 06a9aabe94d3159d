/*
 * Turns the calls of a script into events, which wait in one queue until Poll hands them over in
 * their order. Poll also puts the new screen and focus into effect, so the getters for these
 * change together with the events.
 */
#include "platform/window/ScriptedWindow.h"

namespace Window {

using Varnis::Geometry::Rectangle;
using Varnis::Geometry::Vector2;

void ScriptedWindow::Strike(Key key) {
    Press(key);
    Release(key);
}

void ScriptedWindow::MovePointer(const Vector2& position) {
    // The distance counts from the last place given here: from (10, 10) to (15, 30) it is (5, 20).
    Arrive(PointerMove{.position = position, .moved = position - pointer_});
    pointer_ = position;
}

void ScriptedWindow::Click(const Vector2& position, Key button) {
    MovePointer(position);
    Strike(button);
}

void ScriptedWindow::Touch(const Vector2& position, FingerPhase phase, int finger) {
    Arrive(FingerChange{.finger = finger, .phase = phase, .position = position});
}

void ScriptedWindow::Tap(const Vector2& position) {
    Touch(position, FingerPhase::Began);
    Touch(position, FingerPhase::Ended);
}

void ScriptedWindow::Type(const std::string& text) {
    if (isTyping_) Arrive(TextTyped{text});
}

void ScriptedWindow::SetFocus(bool hasFocus) {
    Arrive(FocusChange{hasFocus});
}

std::vector<Event> ScriptedWindow::Poll() {
    screen_ = nextScreen_;
    for (const Event& event : arriving_) {
        // With several changes in the queue, the last one decides.
        if (const auto* const focus = std::get_if<FocusChange>(&event)) hasFocus_ = focus->hasFocus;
    }
    // Leaves the queue empty, so that no event arrives twice.
    return std::exchange(arriving_, {});
}

std::string ScriptedWindow::PrintedOn(Key key) const {
    const auto found = printed_.find(key);
    return found != printed_.end() ? found->second : std::string(NameOf(key));
}

void ScriptedWindow::BeginTyping(const Rectangle& caret) {
    caret_ = caret;
    isTyping_ = true;
}

}  // namespace Window
