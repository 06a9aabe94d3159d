#pragma once

#include <string>
#include <vector>

#include "base/geometry/Rectangle.h"
#include "base/geometry/Size2D.h"
#include "platform/window/Event.h"

namespace Window {

// The window of the game: what the player sees, and what arrives from the keyboard, the mouse, fingers and
// game pads. All places and sizes are in pixels of the picture that is drawn for it, from the bottom left.
// Main thread only.
class IWindow {
public:
    virtual ~IWindow() = default;

    // The events since the last call, in their order.
    virtual std::vector<Event> Poll() = 0;

    // Size, safe area and focus change in Poll only, so they hold for a whole frame.
    virtual Varnis::Geometry::Size2D Size() const = 0;
    // The part of the picture that no notch, rounded corner or system bar covers. Texts and buttons belong in
    // here.
    virtual Varnis::Geometry::Rectangle SafeArea() const = 0;
    virtual bool HasFocus() const = 0;
    virtual bool IsMinimised() const = 0;

    virtual bool IsFullScreen() const = 0;
    // The system may take a few frames, and may refuse.
    virtual void SetFullScreen(bool isFullScreen) = 0;

    // What the player reads on a key: "Z" on the key W of a French keyboard.
    virtual std::string PrintedOn(Key key) const = 0;

    // From now on Poll also returns typed text; phones show their keyboard. `caret` is where the next
    // character will stand: an input method puts its candidates beside it. Call it again whenever the caret
    // moves.
    virtual void BeginTyping(const Varnis::Geometry::Rectangle& caret) = 0;
    // Stops typed text from arriving. Unfinished text is dropped.
    virtual void EndTyping() = 0;
    virtual bool IsTyping() const = 0;

    // The clipboard of the system. Empty when it holds no text.
    virtual std::string Clipboard() const = 0;
    virtual void SetClipboard(const std::string& text) = 0;

    // Shows the finished frame.
    virtual void Present() = 0;
    // Lets Present wait for the display, so that it shows `frameRate` pictures a second, each for the same
    // time. Returns false when the display cannot keep that rate: then Present returns at once, and the
    // caller keeps the pace by the clock. Never wait for both, since the picture would stutter.
    virtual bool PaceBy(int frameRate) = 0;
};

}  // namespace Window
