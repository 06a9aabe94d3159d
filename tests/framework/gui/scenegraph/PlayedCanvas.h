/*
 * Lets a test drive a scene without a window. The mouse methods raise the events of the canvas,
 * and Frame runs one update and then one paint into graphics that only count calls. The pointer,
 * the repaint count and the counting graphics keep their state from call to call, so a test
 * compares them before and after.
 */
#pragma once

#include "framework/gui/display/CountingGraphics.h"
#include "framework/gui/scenegraph/DisplayRoot.h"

namespace Varnis::GUI::SceneGraph {

// A canvas of 800 x 600 on which a test moves the pointer.
class PlayedCanvas : public IDisplayCanvas {
public:
    using Vector2 = Geometry::Vector2;
    using Buttons = Display::MouseButtons;

    // Counts the transforms that were pushed and not popped, and the arcs.
    struct DepthGraphics : Display::HearingGraphics<DepthGraphics> {
        void Heard(std::string_view call, const auto&...) {
            // Each comparison is 0 or 1, so a push adds 1, a pop takes 1 away and other calls
            // change nothing.
            Depth += (call == "PushTransform") - (call == "PopTransform");
            Arcs += call == "DrawArc";
        }
        int Depth = 0;
        int Arcs = 0;
    };

    Vector2 Size() const override { return {800, 600}; }
    Vector2 MouseLocation() const override { return pointer_; }
    void RequestRepaint() override { ++Repaints; }
    // Runs the action before returning, on the thread of the caller.
    void Invoke(std::function<void()> action) override { action(); }

    void Frame() {
        Update(*this);
        Paint(*this, Context);
    }
    void Press(const Vector2& place, Buttons button = Buttons::Left, bool isCtrlDown = false) {
        Play(MouseDown, place, {.Button = button, .IsCtrlDown = isCtrlDown});
    }
    void Move(const Vector2& place, Buttons button = Buttons::Left) {
        Play(MouseMove, place, {.Button = button});
    }
    void LetGo(const Vector2& place, Buttons button = Buttons::Left) {
        Play(MouseUp, place, {.Button = button});
    }
    void Click(const Vector2& place, bool isCtrlDown = false) {
        Press(place, Buttons::Left, isCtrlDown);
        LetGo(place);
    }
    void Wheel(float delta) { Play(MouseWheel, pointer_, {.Delta = delta}); }

    DepthGraphics Context;
    int Repaints = 0;

private:
    void Play(const Event<IDisplayCanvas&, const MouseArgs&>& event, const Vector2& place, MouseArgs args) {
        // The pointer moves first, so a handler that asks MouseLocation gets the same place as its
        // arguments hold.
        args.Location = pointer_ = place;
        event(*this, args);
    }

    Vector2 pointer_;
};

}  // namespace Varnis::GUI::SceneGraph
