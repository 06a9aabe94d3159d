#pragma once

#include <vector>

#include "framework/core/time/SystemTimeRecoder.h"
#include "framework/core/types/TimeSpan.h"
#include "framework/gui/scenegraph/InteractiveComponent.h"

namespace Varnis::GUI::SceneGraph {

// The topmost node, which shows its tree on a canvas. The right mouse button moves the view, and the wheel
// zooms. The left button selects and drags nodes that have an InteractiveComponent. If IsMultiSelect is on,
// it adds to the selection while the control key is held.
//
// The canvas must outlive the root. "World" means the coordinates around the root, outside of its own
// transform. The world's point CameraPos is in the middle of the canvas.
class DisplayRoot : public DisplayNode, public ListenerOwner {
public:
    // How far the pointer has to move on the canvas before it drags a node.
    static float DRAG_MOVE_START_DISTANCE;
    static Display::Color COLOR_CROSSHAIR;

    explicit DisplayRoot(IDisplayCanvas& canvas);

    IDisplayCanvas& Canvas() const noexcept { return canvas_; }
    // How often the canvas was painted.
    int Tick() const noexcept { return tick_; }
    // The sum of the times between updates.
    TimeSpan ElapsedTime() const noexcept { return elapsedTime_; }

    Vector2 CameraPos;
    float CameraZoom = 1;
    bool MouseRightMoveCamera = true;
    bool MouseWheelZoomCamera = true;
    // Whether to draw a cross at the origin of the world.
    bool IsShowCrosshair = true;

    // Converts a place on the canvas to the root's own coordinates.
    Vector3 CanvasLocationToRoot(const Vector2& mpos) const;
    // The pointer in the world.
    Vector3 RootMousePoint() const;
    Vector2 LocalMouseLocation() const override { return Vector2(RootMousePoint()); }

    // The topmost node at a place, or at the pointer, for which `select` returns true. Null if there is none.
    DisplayNode* RayCast(const Vector2& rootLocation, const VisitorRef<const DisplayNode&>& select = Any);
    DisplayNode* RayCastWithMouse(const VisitorRef<const DisplayNode&>& select = Any);

    // ---- The selection, in the order in which nodes were selected

    bool IsMultiSelect() const noexcept { return isMultiSelect_; }
    // When this is switched off, only the first selected node stays selected.
    void SetIsMultiSelect(bool value);
    const std::vector<Ref<InteractiveComponent>>& SelectedNodes() const noexcept { return selected_; }
    // Null if nothing is selected.
    Ref<InteractiveComponent> SelectedNode() const { return selected_.empty() ? nullptr : selected_.front(); }
    int SelectedCount() const noexcept { return static_cast<int>(selected_.size()); }

protected:
    virtual void CanvasUpdate(IDisplayCanvas& canvas);
    virtual void CanvasPaint(IDisplayCanvas& canvas, Display::Graphics& g);
    // Draws a cross at `offset` from the middle of the canvas, before the view is zoomed.
    virtual void DrawCross(Display::Graphics& g, const Vector2& offset);

private:
    struct Dragged {
        Ref<InteractiveComponent> Component;
        Vector2 From;
        Vector2 PointerFrom;  // the pointer at the beginning, in the coordinates of the node's parent
    };

    static constexpr auto Any = [](const DisplayNode&) { return true; };

    void MoveCameraDown(IDisplayCanvas&, const MouseArgs& args);
    void MoveCameraUp(IDisplayCanvas&, const MouseArgs& args);
    void MoveCamera(IDisplayCanvas&, const MouseArgs& args);
    void ZoomCamera(IDisplayCanvas&, const MouseArgs& args);
    void PickDown(IDisplayCanvas&, const MouseArgs& args);
    void PickUp(IDisplayCanvas&, const MouseArgs& args);
    void PickMove(IDisplayCanvas&, const MouseArgs& args);
    void PickWheel(IDisplayCanvas&, const MouseArgs& args);

    Vector3 CanvasLocationToLocal(const Vector2& winPos) const;
    Ref<InteractiveComponent> InteractiveAt(const Vector2& canvasLocation);
    template <class Visitor>
    void ForEachInteractive(const Visitor& visitor);
    void RefreshPicked();
    void StopDragging();
    void SelectOnly(const DisplayNode* node);
    void AddToSelection(const Ref<InteractiveComponent>& component);

    IDisplayCanvas& canvas_;
    SystemTimeRecoder updateTime_;
    TimeSpan elapsedTime_;
    float intervalSec_ = 0;
    int tick_ = 0;

    bool isPanning_ = false;
    Vector2 panFrom_ = Vector2::NaN;
    Vector2 cameraFrom_;

    bool isMultiSelect_ = true;
    std::vector<Ref<InteractiveComponent>> selected_;
    Ref<InteractiveComponent> pressed_;  // clicked if the button is also released over it
    Vector2 pressedAt_;
    bool isDragging_ = false;
    std::vector<Dragged> dragged_;
};

}  // namespace Varnis::GUI::SceneGraph
