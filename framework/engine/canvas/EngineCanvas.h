#pragma once

#include <functional>
#include <optional>

#include "framework/engine/canvas/EngineGraphics.h"
#include "framework/gui/scenegraph/IDisplayCanvas.h"
#include "platform/engine/Application.h"

namespace Varnis::Engine3D::Canvas {

// The screen of the application as a canvas for a DisplayRoot. It receives the mouse, the first finger and
// the keys, and shows in each frame what was painted last. Make it after the object that draws the
// application's frames.
//
//     EngineCanvas canvas(application);
//     GUI::SceneGraph::DisplayRoot root(canvas);
class EngineCanvas : public GUI::SceneGraph::IDisplayCanvas {
public:
    explicit EngineCanvas(Engine::Application& application);
    ~EngineCanvas() override;

    Geometry::Vector2 Size() const override { return application_.ScreenSize(); }
    Geometry::Vector2 MouseLocation() const override { return pointer_; }
    // Does nothing, since every frame is painted anyway.
    void RequestRepaint() override {}
    // Calls `action` in the next frame, before its update. Any thread may call this.
    void Invoke(std::function<void()> action) override;

    const Engine::Overlay& Picture() const noexcept { return graphics_.Result(); }

private:
    using MouseArgs = GUI::SceneGraph::MouseArgs;
    using MouseButtons = GUI::Display::MouseButtons;

    void Step();
    void Show();
    void Hear(const ::Window::PointerMove& move);
    void Hear(const ::Window::KeyChange& change);
    void Hear(const ::Window::WheelTurn& turn);
    void Hear(const ::Window::FingerChange& change);
    void Hear(const ::Window::TextTyped& typed);
    void Hear(const auto&) {}
    void MovePointer(const Geometry::Vector2& fromBottomLeft);
    void Press(MouseButtons button, bool isDown);
    MouseArgs Mouse(MouseButtons button) const;
    GUI::SceneGraph::KeyboardArgs Keyboard(GUI::SceneGraph::Keys code) const;

    Engine::Application& application_;
    EngineGraphics graphics_;
    Subscription update_;
    Subscription draw_;
    Geometry::Vector2 size_;
    Geometry::Vector2 pointer_;
    // The buttons that are held.
    MouseButtons held_ = MouseButtons::None;
    std::optional<std::int64_t> finger_;
};

}  // namespace Varnis::Engine3D::Canvas
