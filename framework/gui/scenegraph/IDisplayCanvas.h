#pragma once

#include <functional>

#include "base/events/Event.h"
#include "base/geometry/Vector2.h"
#include "framework/gui/display/Graphics.h"
#include "framework/gui/display/Input.schema.h"

namespace Varnis::GUI::SceneGraph {

class DisplayNode;

// What the pointer did.
struct MouseArgs {
    Geometry::Vector2 Location;  // on the canvas, until ToLocalPosition
    Display::MouseButtons Button = Display::MouseButtons::None;
    int Clicks = 0;
    float Delta = 0;  // of the wheel, above 0 away from the user
    bool IsCtrlDown = false;

    // The same at the place in the node where the pointer is now, which may have gone on since the event.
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

// What a DisplayRoot shows itself on. An embedding brings it and raises its events, all on one thread: Update
// once a frame, before Paint.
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

    // Asks for a Paint soon.
    virtual void RequestRepaint() = 0;
    // Runs it on the thread of the canvas. For other threads.
    virtual void Invoke(std::function<void()> action) = 0;
};

}  // namespace Varnis::GUI::SceneGraph
