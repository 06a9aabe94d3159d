#pragma once

#include <functional>

#include "base/events/Event.h"
#include "base/geometry/Vector2.h"
#include "framework/gui/display/Graphics.h"
#include "framework/gui/display/Input.schema.h"

namespace Varnis::GUI::SceneGraph {

class DisplayNode;

// An event of the mouse.
struct MouseArgs {
    Geometry::Vector2 Location;  // on the canvas, until ToLocalPosition
    Display::MouseButtons Button = Display::MouseButtons::None;
    int Clicks = 0;
    float Delta = 0;  // of the wheel; above 0 if it turned away from the user
    bool IsCtrlDown = false;

    // The same event in the coordinates of a node. Its location is that of the pointer now, which may have
    // moved on since the event.
    MouseArgs ToLocalPosition(const DisplayNode& node) const;
};

struct KeyboardArgs {
    bool Alt = false;
    bool Control = false;
    bool Handled = false;
    char16_t KeyChar = 0;
    Keys KeyCode = Keys::None;
    int KeyValue = 0;
    Keys KeyData = Keys::None;
    Keys Modifiers = Keys::None;
    bool Shift = false;
    bool SuppressKeyPress = false;
};

// The canvas on which a DisplayRoot is shown. An embedding derives it and raises its events, all on one
// thread: Update once a frame, before Paint.
class IDisplayCanvas {
public:
    virtual ~IDisplayCanvas() = default;

    virtual Geometry::Vector2 Size() const = 0;
    // Where the pointer is now.
    virtual Geometry::Vector2 MouseLocation() const = 0;

    Event<IDisplayCanvas&, const MouseArgs&> MouseDown;
    Event<IDisplayCanvas&, const MouseArgs&> MouseUp;
    Event<IDisplayCanvas&, const MouseArgs&> MouseMove;
    Event<IDisplayCanvas&, const MouseArgs&> MouseWheel;
    Event<IDisplayCanvas&, const KeyboardArgs&> KeyDown;
    Event<IDisplayCanvas&, const KeyboardArgs&> KeyPress;
    Event<IDisplayCanvas&, const KeyboardArgs&> KeyUp;
    Event<IDisplayCanvas&, Display::Graphics&> Paint;
    Event<IDisplayCanvas&> Update;
    Event<IDisplayCanvas&, const Geometry::Vector2&> Resize;

    // Asks for a Paint event soon.
    virtual void RequestRepaint() = 0;
    // For other threads: runs the action on the thread of the canvas.
    virtual void Invoke(std::function<void()> action) = 0;
};

}  // namespace Varnis::GUI::SceneGraph
