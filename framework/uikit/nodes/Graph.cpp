/*
 * Fills its area with a rectangle or a polygon, or shows another node or an object of the engine
 * there instead. Both Show methods begin with ShowOwn, which lets go of what was shown before. A
 * node shown here gets no parent; as long as it has none, the graph draws it and takes it off the
 * stage with itself.
 */
#include "framework/uikit/nodes/Graph.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "framework/uikit/drawing/Canvas.h"

namespace Kui {

void Graph::SetColour(const Kui::Colour& colour) {
    colour_ = colour;
    MarkChanged();
}

void Graph::SetDistances(std::vector<float> distances) {
    distances_ = std::move(distances);
    // They come from a server, and may be out of range.
    for (float& distance : distances_) distance = distance > 0 ? std::min(distance, 1.0f) : 0;
    MarkChanged();
}

// ---- What comes from elsewhere

void Graph::Show(const Ref<Node>& node) {
    if (IsDisposed() || node.Get() == this) return;
    const Ref<Node> held = node;
    ShowOwn();
    if (!held) return;
    held->RemoveFromParent();
    held->SetPosition({});
    node_ = held;
    held->shownBy_ = std::static_pointer_cast<const Graph>(shared_from_this());
    if (Stage()) held->EnterStage(*Stage());
}

void Graph::Show(const Engine::Handle<Engine::GameObject>& object) {
    if (IsDisposed()) return;
    ShowOwn();
    object_ = object;
    if (object_) Canvas::TakeFromWorld(*object_);
}

void Graph::ShowOwn() {
    object_ = nullptr;
    if (const Ref<Node> former = std::exchange(node_, nullptr)) {
        // Another graph may show the node by now, and its mark must stay.
        if (former->shownBy_.lock().get() == this) former->shownBy_.reset();
        if (!former->Parent() && former->Stage()) former->LeaveStage();
    }
    MarkChanged();
}

void Graph::EnterStage(Kui::Root& root) {
    Node::EnterStage(root);
    if (const Ref<Node> node = node_; node && !node->Stage()) node->EnterStage(root);
}

void Graph::LeaveStage() {
    if (const Ref<Node> node = node_; node && !node->Parent() && node->Stage()) node->LeaveStage();
    Node::LeaveStage();
}

void Graph::Disposing() {
    ShowOwn();
    Node::Disposing();
}

// ---- Drawing

Vector2 Graph::PlaceOfNode() const {
    // In a graph 100 wide, a node 40 wide with a pivot of 0.5 is placed at 30, in the middle. An
    // anchored one is placed at 50.
    return node_->Pivot() * (node_->IsAnchored() ? Size() : Size() - node_->Size());
}

void Graph::Draw(Canvas& canvas) {
    if (object_) return canvas.Show(object_, Size() * 0.5f);
    if (!node_) return DrawOwn(canvas);
    // Code may have given the node another parent since.
    if (node_->Parent()) return;
    canvas.Enter({{1, 0}, {0, 1}, PlaceOfNode()}, 1, {}, false);
    node_->DrawAll(canvas);
    canvas.Leave();
}

void Graph::DrawOwn(Canvas& canvas) {
    corners_.clear();
    const Vector2 middle = Size() * 0.5f;
    const std::size_t count = distances_.size();
    if (count < 3) {
        if (colour_.A > 0) canvas.Fill({0, 0, Size().X, Size().Y}, colour_, sheet_.get());
        corners_ = {{0, 0}, {Size().X, 0}, Size(), {0, Size().Y}};
    } else {
        for (std::size_t i = 0; i < count; ++i) {
            const float angle =
                2 * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(count);
            // The first corner is at the top, and the others follow clockwise. In an area of 100
            // by 100, four distances of 1 give (50, 0), (100, 50), (50, 100) and (0, 50).
            corners_.push_back(middle + Vector2(std::sin(angle), -std::cos(angle)) * middle * distances_[i]);
        }
        if (colour_.A > 0) canvas.FillPolygon(middle, corners_, colour_, sheet_.get());
    }
    if (lineWidth_ > 0) canvas.DrawLine(corners_, lineWidth_, lineColour_, sheet_.get());
}

void Graph::Build(const NodePlan& plan) {
    Node::Build(plan);
    colour_ = plan.Colour;
    lineColour_ = plan.LineColour;
    lineWidth_ = plan.LineWidth;
    // Fewer than three corners make DrawOwn use the rectangle.
    distances_.assign(plan.Corners, 1.0f);
}

}  // namespace Kui
