#pragma once

#include "framework/gui/scenegraph/DisplayNode.h"
#include "framework/gui/scenegraph/IDisplayCanvas.h"

namespace Varnis::GUI::SceneGraph {

// Lets the mouse pick, select and drag a node, and raises events for what the mouse does there. DisplayRoot
// decides which node is meant. A picked or selected node gets a mark, by default a circle around its origin.
class InteractiveComponent : public DisplayNodeComponents {
public:
    static Display::Color COLOR_SELECT;
    static Display::Color COLOR_PICK;

    const TypeInfo& GetType() const override;

    bool IsPickable = true;
    bool IsSelectable = true;
    bool IsDragMoveable = true;

    // ---- Each change raises an event with the new value.

    bool IsSelected() const noexcept { return isSelected_; }
    void SetIsSelected(bool value) { Change(isSelected_, value, SelectedChanged); }
    bool IsPicked() const noexcept { return isPicked_; }
    void SetIsPicked(bool value) { Change(isPicked_, value, PickChanged); }
    bool IsDragMoving() const noexcept { return isDragMoving_; }
    void SetIsDragMoving(bool value) { Change(isDragMoving_, value, DragMoveChanged); }

    using ChangeEvent = Event<InteractiveComponent&, bool>;
    ChangeEvent SelectedChanged;
    ChangeEvent PickChanged;
    ChangeEvent DragMoveChanged;

    // ---- Locations are in the coordinates of the node.

    using MouseEvent = Event<InteractiveComponent&, const MouseArgs&>;
    MouseEvent MouseDown;
    MouseEvent MouseUp;
    MouseEvent MouseMove;
    MouseEvent MouseClick;
    MouseEvent MouseWheel;

protected:
    void OnAdded() override;
    void OnRemoved() override;
    void Disposing() override;

    // Whether the node can be picked at this point.
    virtual bool HitTest(const Geometry::Vector2& localPoint) const;
    virtual void DrawPicked(const GraphicsArgs& args);
    virtual void DrawSelected(const GraphicsArgs& args);

    friend DisplayRoot;
    virtual void Canvas_MouseDown(const MouseArgs& args) { MouseDown(*this, args); }
    virtual void Canvas_MouseMove(const MouseArgs& args) { MouseMove(*this, args); }
    virtual void Canvas_MouseUp(const MouseArgs& args) { MouseUp(*this, args); }
    virtual void Canvas_MouseClick(const MouseArgs& args) { MouseClick(*this, args); }
    virtual void Canvas_MouseWheel(const MouseArgs& args) { MouseWheel(*this, args); }

private:
    void Change(bool& state, bool value, const ChangeEvent& event);

    bool isSelected_ = false;
    bool isPicked_ = false;
    bool isDragMoving_ = false;
    Subscription marks_;
    Subscription hits_;
};

// The same for a node that is a rectangle.
class RectInteracviteComponent : public InteractiveComponent {
public:
    using RectangleF = Geometry::RectangleF;

    RectInteracviteComponent() : RectInteracviteComponent(0, 0, 100, 100) {}
    RectInteracviteComponent(float x, float y, float w, float h) : Bounds(x, y, w, h) {}
    explicit RectInteracviteComponent(const RectangleF& bounds) : Bounds(bounds) {}

    const TypeInfo& GetType() const override;

    RectangleF Bounds;

protected:
    bool HitTest(const Geometry::Vector2& localPoint) const override;
    void DrawPicked(const GraphicsArgs& args) override;
    void DrawSelected(const GraphicsArgs& args) override;
};

}  // namespace Varnis::GUI::SceneGraph

DESCRIBE_TYPE(Varnis::GUI::SceneGraph::InteractiveComponent);
DESCRIBE_TYPE(Varnis::GUI::SceneGraph::RectInteracviteComponent);
