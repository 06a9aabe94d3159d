/*
 * Ties a tree of nodes to the events of a canvas. An update advances the time, updates the nodes
 * and then finds the picked one; a paint draws the tree through the camera. Mouse events go to the
 * camera and to the picking methods, which cast for a node with an InteractiveComponent. A left
 * press fills pressed_, selected_ and dragged_, moves then drag, and a release tests for a click
 * and empties dragged_. Listeners may change the tree or the selection on the way, so loops that
 * notify them run over copies, and owners are checked again.
 */
#include "framework/gui/scenegraph/DisplayRoot.h"

#include <algorithm>

#include "framework/core/base/ExceptionExt.h"

namespace Varnis::GUI::SceneGraph {

using Display::MouseButtons;

float DisplayRoot::DRAG_MOVE_START_DISTANCE = 4;
Display::Color DisplayRoot::COLOR_CROSSHAIR = Display::Color::LightGray;

DisplayRoot::DisplayRoot(IDisplayCanvas& canvas) : canvas_(canvas) {
    // The root is its own Root(). The selection compares nodes with this value to tell whether
    // they are still in the tree.
    SetRoot(this);
    canvas.MouseDown.Add<&DisplayRoot::MoveCameraDown>(this);
    canvas.MouseUp.Add<&DisplayRoot::MoveCameraUp>(this);
    canvas.MouseMove.Add<&DisplayRoot::MoveCamera>(this);
    canvas.MouseWheel.Add<&DisplayRoot::ZoomCamera>(this);
    canvas.MouseDown.Add<&DisplayRoot::PickDown>(this);
    canvas.MouseUp.Add<&DisplayRoot::PickUp>(this);
    canvas.MouseMove.Add<&DisplayRoot::PickMove>(this);
    canvas.MouseWheel.Add<&DisplayRoot::PickWheel>(this);
    canvas.Update.Add<&DisplayRoot::CanvasUpdate>(this);
    canvas.Paint.Add<&DisplayRoot::CanvasPaint>(this);
}

// ---- The frame

void DisplayRoot::CanvasUpdate(IDisplayCanvas&) {
    const std::int32_t milliseconds = updateTime_.Update();
    elapsedTime_ = elapsedTime_ + TimeSpan::FromMilliseconds(milliseconds);
    intervalSec_ = static_cast<float>(milliseconds) / 1000;
    try {
        InternalUpdate({intervalSec_});
        // Comes after the update, so that picking sees the nodes where this frame has put them. It
        // is skipped if the update throws.
        RefreshPicked();
    } catch (const std::exception& error) {
        ExceptionExt::PrintStackTrace(error);
    }
}

void DisplayRoot::CanvasPaint(IDisplayCanvas& canvas, Display::Graphics& g) {
    g.PushTransform();
    try {
        // Together, the three steps put a world point p at Size / 2 + (p - CameraPos) *
        // CameraZoom. CanvasLocationToLocal is the inverse and has to change with them.
        g.Translate(canvas.Size() / 2);
        // Drawn before the scale, so the offset of the world's origin is multiplied by the zoom
        // here: with CameraPos (10, 0) and zoom 2 it is (-20, 0).
        if (IsShowCrosshair) DrawCross(g, -CameraPos * CameraZoom);
        g.Scale(CameraZoom, CameraZoom);
        g.Translate(-CameraPos);
        const GraphicsArgs args{g, intervalSec_};
        InternalVisit(args);
        InternalVisitHUD(args);
    } catch (...) {
        g.PopTransform();
        throw;
    }
    g.PopTransform();
    ++tick_;
}

void DisplayRoot::DrawCross(Display::Graphics& g, const Vector2& offset) {
    const Vector2 size = canvas_.Size();
    g.SetColor(COLOR_CROSSHAIR);
    // The origin is in the middle of the canvas, so a line from size.X to -size.X is twice as wide
    // as the canvas and reaches both edges.
    g.DrawLine(size.X, offset.Y, -size.X, offset.Y);
    g.DrawLine(offset.X, size.Y, offset.X, -size.Y);
}

// ---- Places

Geometry::Vector3 DisplayRoot::CanvasLocationToLocal(const Vector2& winPos) const {
    // On a canvas of 800 by 600 with zoom 2 and CameraPos (10, 0), the place (420, 300) gives (20,
    // 0) / 2 + (10, 0) = (20, 0). The result is in the world; CanvasLocationToRoot also applies
    // the root's own transform.
    const Vector2 world = (winPos - canvas_.Size() / 2) / CameraZoom + CameraPos;
    return {world.X, world.Y, 0};
}

Geometry::Vector3 DisplayRoot::CanvasLocationToRoot(const Vector2& mpos) const {
    return TransformParentToLocal(CanvasLocationToLocal(mpos));
}

Geometry::Vector3 DisplayRoot::RootMousePoint() const {
    return CanvasLocationToLocal(canvas_.MouseLocation());
}

DisplayNode* DisplayRoot::RayCast(const Vector2& rootLocation, const VisitorRef<const DisplayNode&>& select) {
    return InternalHitTest(rootLocation, select);
}

DisplayNode* DisplayRoot::RayCastWithMouse(const VisitorRef<const DisplayNode&>& select) {
    return RayCast(Vector2(CanvasLocationToRoot(canvas_.MouseLocation())), select);
}

Ref<InteractiveComponent> DisplayRoot::InteractiveAt(const Vector2& canvasLocation) {
    // Nodes without the component are refused, so an interactive node is found even beneath a
    // plain one.
    const DisplayNode* const hit = RayCast(
        Vector2(CanvasLocationToRoot(canvasLocation)),
        [](const DisplayNode& node) { return node.GetComponentAs<InteractiveComponent>() != nullptr; });
    return hit != nullptr ? hit->GetComponentAs<InteractiveComponent>() : nullptr;
}

// ---- The camera

void DisplayRoot::MoveCameraDown(IDisplayCanvas&, const MouseArgs& args) {
    if (!MouseRightMoveCamera || args.Button != MouseButtons::Right) return;
    panFrom_ = args.Location;
    cameraFrom_ = CameraPos;
    isPanning_ = true;
}

void DisplayRoot::MoveCamera(IDisplayCanvas& canvas, const MouseArgs& args) {
    if (!MouseRightMoveCamera || !isPanning_) return;
    // Counted from the start of the pan, so rounding does not add up over many moves. At zoom 2, a
    // pointer 20 to the right of its start moves the camera 10 to the left.
    CameraPos = cameraFrom_ + (panFrom_ - args.Location) / CameraZoom;
    canvas.RequestRepaint();
}

void DisplayRoot::MoveCameraUp(IDisplayCanvas& canvas, const MouseArgs& args) {
    if (!MouseRightMoveCamera || args.Button != MouseButtons::Right) return;
    isPanning_ = false;
    canvas.RequestRepaint();
}

void DisplayRoot::ZoomCamera(IDisplayCanvas& canvas, const MouseArgs& args) {
    if (!MouseWheelZoomCamera) return;
    // Just the sign of Delta counts: 1, 0 or -1, however far the wheel turned.
    const auto direction = static_cast<float>((args.Delta > 0) - (args.Delta < 0));
    // Each step is a tenth of the current zoom, so a step in and one out give 1, 1.1 and 0.99. The
    // lower limit keeps the zoom above 0, as places are divided by it.
    CameraZoom = std::max(0.01f, CameraZoom + CameraZoom * 0.1f * direction);
    canvas.RequestRepaint();
}

// ---- Picking and dragging

template <class Visitor>
void DisplayRoot::ForEachInteractive(const Visitor& visitor) {
    // The walk begins with the children, so a component of the root itself is not visited.
    ForEachChildren(
        [&visitor](const Ref<DisplayNode>& node) {
            if (const auto component = node->GetComponentAs<InteractiveComponent>())
                visitor(*node, component);
        },
        true);
}

void DisplayRoot::RefreshPicked() {
    // Casts for any node, unlike InteractiveAt: a plain node that is hit on top leaves the
    // interactive one beneath it unpicked. During a drag nothing is picked.
    const DisplayNode* const picked = isDragging_ ? nullptr : RayCastWithMouse();
    ForEachInteractive([picked](const DisplayNode& node, const Ref<InteractiveComponent>& component) {
        component->SetIsPicked(component->IsPickable && &node == picked);
    });
}

void DisplayRoot::PickDown(IDisplayCanvas&, const MouseArgs& args) {
    pressed_ = InteractiveAt(args.Location);
    // This copy stays the same even if a listener causes another mouse event that changes
    // pressed_.
    const Ref<InteractiveComponent> hit = pressed_;
    if (hit) hit->Canvas_MouseDown(args.ToLocalPosition(*hit->Owner()));
    if (args.Button != MouseButtons::Left) return;

    pressedAt_ = args.Location;
    // Must come before the selection is cleaned up, because it resets the drag state through
    // selected_.
    StopDragging();
    // Components whose nodes have left the tree are no longer selected.
    const auto hasLeft = [this](const Ref<InteractiveComponent>& one) {
        return one->Owner() == nullptr || one->Owner()->Root() != this;
    };
    // SelectOnly cannot reach these components, since it walks the tree, so they are told here.
    for (const auto& component : std::vector(selected_))
        if (hasLeft(component)) component->SetIsSelected(false);
    std::erase_if(selected_, hasLeft);

    // The listener of MouseDown may have removed the node. A press that hits nothing keeps the
    // selection if multi-selection is on, and otherwise clears it.
    if (hit && !hasLeft(hit)) {
        if (isMultiSelect_ && args.IsCtrlDown) {
            AddToSelection(hit);
        } else {
            SelectOnly(hit->Owner());
        }
        // Listeners of the selection may have removed some nodes.
        for (const auto& component : selected_) {
            const DisplayNode* const node = component->Owner();
            if (node == nullptr || node->Parent() == nullptr) continue;
            dragged_.push_back({component, Vector2(node->Position()), node->Parent()->LocalMouseLocation()});
        }
    } else if (!isMultiSelect_) {
        SelectOnly(nullptr);
    }
}

void DisplayRoot::PickMove(IDisplayCanvas&, const MouseArgs& args) {
    if (const auto hit = InteractiveAt(args.Location))
        hit->Canvas_MouseMove(args.ToLocalPosition(*hit->Owner()));
    if (args.Button != MouseButtons::Left || dragged_.empty()) return;

    // With a distance of 4, a press at (100, 100) starts no drag at (103, 102), about 3.6 away,
    // but does at (104, 100). Once begun, the drag goes on even if the pointer comes back.
    if (!isDragging_ && Vector2::Distance(pressedAt_, args.Location) >= DRAG_MOVE_START_DISTANCE) {
        isDragging_ = true;
        for (const auto& component : std::vector(selected_)) {
            if (!component->IsDragMoveable) continue;
            component->SetIsDragMoving(true);
            // Without pressed_, PickUp raises no click at the end of a drag.
            if (component == pressed_) pressed_ = nullptr;
        }
    }
    if (!isDragging_) return;
    for (const Dragged& one : dragged_) {
        DisplayNode* const node = one.Component->Owner();
        if (node == nullptr || node->Parent() == nullptr) continue;
        // All three are in the parent's coordinates. A node from (50, 20), with the pointer going
        // from (60, 25) to (75, 30), lands at (65, 25). Its Z becomes 0.
        const Vector2 place = one.From + node->Parent()->LocalMouseLocation() - one.PointerFrom;
        node->SetPosition({place.X, place.Y, 0});
    }
}

void DisplayRoot::PickUp(IDisplayCanvas&, const MouseArgs& args) {
    if (const auto hit = InteractiveAt(args.Location)) {
        hit->Canvas_MouseUp(args.ToLocalPosition(*hit->Owner()));
        // The owner is asked for again because a listener of MouseUp may have removed the node.
        if (hit == pressed_ && hit->Owner() != nullptr)
            hit->Canvas_MouseClick(args.ToLocalPosition(*hit->Owner()));
    }
    StopDragging();
}

void DisplayRoot::PickWheel(IDisplayCanvas&, const MouseArgs& args) {
    if (const auto hit = InteractiveAt(args.Location))
        hit->Canvas_MouseWheel(args.ToLocalPosition(*hit->Owner()));
}

void DisplayRoot::StopDragging() {
    isDragging_ = false;
    dragged_.clear();
    for (const auto& component : std::vector(selected_)) component->SetIsDragMoving(false);
}

// ---- The selection

void DisplayRoot::SetIsMultiSelect(bool value) {
    if (isMultiSelect_ == value) return;
    isMultiSelect_ = value;
    if (!value && !selected_.empty()) SelectOnly(selected_.front()->Owner());
}

// Selects this node if it is selectable and deselects the others in the tree; null deselects them
// all. Root() is checked during the walk because a listener may already have removed a node that
// is still to be visited.
void DisplayRoot::SelectOnly(const DisplayNode* node) {
    selected_.clear();
    ForEachInteractive([&](const DisplayNode& one, const Ref<InteractiveComponent>& component) {
        const bool isSelected = &one == node && one.Root() == this && component->IsSelectable;
        // Added before the event is raised, so its listeners find the component in
        // SelectedNodes().
        if (isSelected) selected_.push_back(component);
        component->SetIsSelected(isSelected);
    });
}

void DisplayRoot::AddToSelection(const Ref<InteractiveComponent>& component) {
    if (!component->IsSelectable) return;
    // A component that is already selected keeps its place and is not added twice.
    if (std::find(selected_.begin(), selected_.end(), component) == selected_.end())
        selected_.push_back(component);
    component->SetIsSelected(true);
}

}  // namespace Varnis::GUI::SceneGraph
