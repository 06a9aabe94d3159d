#pragma once

#include <vector>

#include "framework/core/time/SystemTimeRecoder.h"
#include "framework/core/types/TimeSpan.h"
#include "framework/gui/scenegraph/InteractiveComponent.h"

namespace Varnis::GUI::SceneGraph {

// The topmost node, which shows its tree on a canvas. The right button moves the view, the wheel zooms. The
// left one selects nodes that have an InteractiveComponent, and drags them; with the control key it adds to
// the selection.
//
// The canvas outlives it. Around the root's own transform lies the world, whose point CameraPos is in the
// middle of the canvas.
class DisplayRoot : public DisplayNode, public ListenerOwner {
public:
    // How far the pointer goes before it drags.
    static float DRAG_MOVE_START_DISTANCE;
    static Display::Color COLOR_CROSSHAIR;

    explicit DisplayRoot(IDisplayCanvas& canvas);

    IDisplayCanvas& Canvas() const noexcept { return canvas_; }
    // How often it was painted.
    int Tick() const noexcept { return tick_; }
    // The sum of all updates.
    TimeSpan ElapsedTime() const noexcept { return elapsedTime_; }

    Vector2 CameraPos;
    float CameraZoom = 1;
    bool MouseRightMoveCamera = true;
    bool MouseWheelZoomCamera = true;
    // Through the origin of the world.
    bool IsShowCrosshair = true;

    // From the canvas to the space in the root.
    Vector3 CanvasLocationToRoot(const Vector2& mpos) const;
    // Of the pointer, in the world.
    Vector3 RootMousePoint() const;
    Vector2 LocalMouseLocation() const override { return Vector2(RootMousePoint()); }

    // The topmost node there, or where the pointer is, of those that `select` takes. Null when there is none.
    DisplayNode* RayCast(const Vector2& rootLocation, const VisitorRef<const DisplayNode&>& select = Any);
    DisplayNode* RayCastWithMouse(const VisitorRef<const DisplayNode&>& select = Any);

    // ---- The selection, in its order

    bool IsMultiSelect() const noexcept { return isMultiSelect_; }
    // Without it, only the first one stays selected.
    void SetIsMultiSelect(bool value);
    const std::vector<Ref<InteractiveComponent>>& SelectedNodes() const noexcept { return selected_; }
    // Null when there is none.
    Ref<InteractiveComponent> SelectedNode() const { return selected_.empty() ? nullptr : selected_.front(); }
    int SelectedCount() const noexcept { return static_cast<int>(selected_.size()); }

protected:
    virtual void CanvasUpdate(IDisplayCanvas& canvas);
    virtual void CanvasPaint(IDisplayCanvas& canvas, Display::Graphics& g);
    // Where the middle of the canvas is (0, 0), before the view is zoomed.
    virtual void DrawCross(Display::Graphics& g, const Vector2& offset);

private:
    struct Dragged {
        Ref<InteractiveComponent> Component;
        Vector2 From;
        Vector2 PointerFrom;  // in its parent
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
    Ref<InteractiveComponent> pressed_;  // clicked if it is also let go there
    Vector2 pressedAt_;
    bool isDragging_ = false;
    std::vector<Dragged> dragged_;
};

}  // namespace Varnis::GUI::SceneGraph
