#pragma once

#include <memory>

#include "framework/uikit/nodes/Node.h"
#include "platform/window/Event.h"

namespace Kui {

class Button;
class Canvas;
class Component;
class Root;

// How one plays without a finger. Tab and the arrow keys move the focus to whatever takes it and can be
// touched, and Enter or Space taps it. Until then, the topmost button that calls for the focus has it. The
// back key and Escape tap the topmost button that its source marks ("Back: yes"), if a finger could. A ring
// shows where the focus is, until somebody uses a finger or the mouse.
class Keys {
public:
    explicit Keys(Root& root) : root_(root) {}

    // False for a key that belongs to whoever has the focus. While somebody types, these are all but Tab.
    bool Hear(const ::Window::KeyChange& change);
    // A finger came down.
    void HideRing();
    void DrawRing(Canvas& canvas) const;

private:
    // Null for one that no finger could tap.
    Ref<Node> Focus() const;
    void MoveOn(bool isBackwards);
    void MoveTowards(const Vector2& way);
    void Take(const Ref<Node>& node);
    // A finger that presses the middle of the node for as long as the key is held.
    void Press(const Ref<Node>& node, ::Window::Key key);

    Root& root_;
    ::Window::Key pressing_ = ::Window::Key::None;
    Vector2 pressed_;  // in pixels
    bool showsRing_ = false;
    bool isShift_ = false;
};

}  // namespace Kui
