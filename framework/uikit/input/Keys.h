#pragma once

#include <memory>
#include <vector>

#include "framework/uikit/nodes/Node.h"
#include "platform/window/Event.h"

namespace Kui {

class Button;
class Canvas;
class Component;
class Root;

// Lets one play without a finger. Tab and the arrow keys move the focus to nodes that take it and can be
// touched, and Enter or Space taps the focused node. A ring shows where the focus is, until a finger or the
// mouse is used. While there is no ring, they tap the topmost button that calls for the focus. The back key
// and Escape tap the topmost button that its source marks ("Back: yes"), if a finger could tap it.
//
// An arrow key that finds nothing in its direction scrolls. When the focus has moved to something that
// covered it, it comes back as soon as that has gone.
//
// A Space that taps nothing belongs to the game below the windows, until it has been up for a second. So
// nobody taps a window that opens while he plays with that key.
class Keys {
public:
    explicit Keys(Root& root) : root_(root) {}

    // Returns false for a key that is not handled here. While a text is edited, these are all keys but Tab.
    bool Hear(const ::Window::KeyChange& change);
    // Call this when a finger comes down.
    void HideRing();
    void DrawRing(Canvas& canvas) const;
    // Call this in each frame.
    void WatchFocus();
    // Call this when a window opens. A Space that belonged to the game below a moment ago does so for another
    // second.
    void HearOpening();
    // The focus does not come back to anything in this part.
    void ForgetIn(const Component& part);

private:
    bool CanHaveFocus(const Ref<Node>& node) const;
    // The node with the ring. Null if there is no ring, or no finger could tap the node.
    Ref<Node> Ringed() const;
    void MoveOn(bool isBackwards);
    void MoveTowards(const Vector2& way);
    void Take(const Ref<Node>& node);
    // Presses the middle of the node as a finger does, for as long as the key is held.
    void Press(const Ref<Node>& node, ::Window::Key key);

    Root& root_;
    ::Window::Key pressing_ = ::Window::Key::None;
    Vector2 pressed_;  // in pixels
    bool showsRing_ = false;
    bool isShift_ = false;
    bool isBelow_ = false;  // Space, in the game below the windows
    double spaceUpAt_ = 0;  // in the root's time
    // Where the focus was when it moved to something that covered it, the latest last.
    std::vector<std::weak_ptr<Node>> covered_;
};

}  // namespace Kui
