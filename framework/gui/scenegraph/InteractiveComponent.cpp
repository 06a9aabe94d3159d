/*
 * Connects a component to the events of its node: while it is attached, it answers the node's hit
 * tests and draws its marks in the HUD pass. DisplayRoot sets the picked, selected and dragged
 * states, and a change of state raises the matching event. The rectangular variant replaces the
 * hit area and the marks but shares everything else.
 */
#include "framework/gui/scenegraph/InteractiveComponent.h"

#include <cmath>

namespace Varnis::GUI::SceneGraph {

Display::Color InteractiveComponent::COLOR_SELECT = Display::Color::LightSkyBlue;
Display::Color InteractiveComponent::COLOR_PICK = Display::Color::White;

namespace {

constexpr float Radius = 4;

void DrawMark(Display::Graphics& g, Display::Color color) {
    g.SetColor(color);
    g.DrawArc(-Radius, -Radius, 2 * Radius, 2 * Radius, 0, 360);
}

}  // namespace

MouseArgs MouseArgs::ToLocalPosition(const DisplayNode& node) const {
    MouseArgs local = *this;
    // The event's own location is dropped, and the other fields are kept.
    local.Location = node.LocalMouseLocation();
    return local;
}

const TypeInfo& InteractiveComponent::GetType() const {
    return TypeOf<InteractiveComponent>();
}

void InteractiveComponent::OnAdded() {
    // The listeners hold this component, so OnRemoved has to end both subscriptions. The selected
    // mark is drawn last and covers the picked one.
    marks_ = Owner()->DrawHUD.Subscribe([this](DisplayNode&, const GraphicsArgs& args) {
        if (isPicked_) DrawPicked(args);
        if (isSelected_) DrawSelected(args);
    });
    hits_ = Owner()->HitTest.Subscribe([this](DisplayNode&, const Geometry::Vector2& point, bool& isHit) {
        // Overwrites the answer of earlier listeners, so a component that is not pickable also
        // turns down a point that they accepted.
        isHit = IsPickable && HitTest(point);
    });
}

void InteractiveComponent::OnRemoved() {
    marks_ = {};
    hits_ = {};
}

void InteractiveComponent::Disposing() {
    // The root's selection may still hold the component and reset its states later; these events
    // then reach no listener.
    SelectedChanged.Clear();
    PickChanged.Clear();
    DragMoveChanged.Clear();
}

bool InteractiveComponent::HitTest(const Geometry::Vector2& localPoint) const {
    // A square with its edges included: (4, 4) hits, although it lies outside the circle that is
    // drawn.
    return std::abs(localPoint.X) <= Radius && std::abs(localPoint.Y) <= Radius;
}

void InteractiveComponent::DrawPicked(const GraphicsArgs& args) {
    DrawMark(args.Graphics, COLOR_PICK);
}

void InteractiveComponent::DrawSelected(const GraphicsArgs& args) {
    DrawMark(args.Graphics, COLOR_SELECT);
}

void InteractiveComponent::Change(bool& state, bool value, const ChangeEvent& event) {
    // DisplayRoot sets the picked state on every update, so without this test the event would be
    // raised each frame. The state is stored first, so that listeners read the new value.
    if (state == value) return;
    state = value;
    event(*this, value);
}

const TypeInfo& RectInteracviteComponent::GetType() const {
    return TypeOf<RectInteracviteComponent>();
}

bool RectInteracviteComponent::HitTest(const Geometry::Vector2& localPoint) const {
    // All four edges belong to the rectangle: with the default bounds (100, 100) hits. A NaN
    // location fails every comparison and so misses.
    return Bounds.X <= localPoint.X && localPoint.X <= Bounds.Right() && Bounds.Y <= localPoint.Y &&
           localPoint.Y <= Bounds.Bottom();
}

void RectInteracviteComponent::DrawPicked(const GraphicsArgs& args) {
    args.Graphics.SetColor(COLOR_PICK);
    args.Graphics.DrawRect(Bounds);
}

void RectInteracviteComponent::DrawSelected(const GraphicsArgs& args) {
    args.Graphics.SetColor(COLOR_SELECT);
    args.Graphics.DrawRect(Bounds);
}

}  // namespace Varnis::GUI::SceneGraph

namespace Varnis {

using GUI::SceneGraph::InteractiveComponent;
using GUI::SceneGraph::RectInteracviteComponent;

const TypeInfo& TypeEntry<InteractiveComponent>::Get() {
    // Never deleted, so references to it stay valid while the program shuts down.
    static const auto& type = *new TypeInfo({.FullName = "Varnis.GUI.SceneGraph.InteractiveComponent"});
    return type;
}

const TypeInfo& TypeEntry<RectInteracviteComponent>::Get() {
    static const auto& type = *new TypeInfo({.FullName = "Varnis.GUI.SceneGraph.RectInteracviteComponent",
                                             .Base = &TypeOf<InteractiveComponent>});
    return type;
}

}  // namespace Varnis
