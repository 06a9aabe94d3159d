#include "app/ui/UILayer.h"

#include "framework/core/util/Format.h"
#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/nodes/Root.h"
#include "framework/uikit/nodes/Window.h"

namespace Quen {

namespace {

std::string NameOfLayer(UILayerTag tag) {
    switch (tag) {
        case UILayerTag::HUD:
            return "HUD";
        case UILayerTag::Normal:
            return "Normal";
        case UILayerTag::Floating:
            return "Floating";
        case UILayerTag::Guid:
            return "Guid";
        case UILayerTag::Alert:
            return "Alert";
    }
    return {};
}

// Covers the windows below, and also stops their touches.
class Shade final : public Kui::Graph {
public:
    Node* Hit(const Kui::Vector2& point) override { return Node::Hit(point); }
};

}  // namespace

UILayer::UILayer(UILayerTag tag) : LayerTag(tag) {
    SetName(NameOfLayer(tag));
    SetSortingOrder(static_cast<int>(tag) * 1000);
}

void UILayer::Add(const Kui::Ref<Kui::Component>& window) {
    try {
        AddChild(window);
    } catch (const std::exception& error) {
        Kui::Log().ErrorFormat("{0}", error.what());
    }
    AdjustLayer();
}

void UILayer::Remove(const Kui::Ref<Kui::Component>& window, bool dispose) {
    Kui::Root::Current().EndFocusIn(*window);
    RemoveChild(window, dispose);
    AdjustLayer();
}

void UILayer::AdjustLayer() {
    if (waitPane_ && waitPane_->Parent().Get() == this) AddChild(waitPane_);

    for (int i = ChildCount() - 1; i >= 0; --i) {
        const auto window = ChildAt(i).As<Kui::Window>();
        if (!window || !window->IsModal()) continue;
        if (!layer_) layer_ = MakeShade();
        // Removed first, so that IndexOf does not count the shade.
        RemoveChild(layer_);
        AddChild(layer_, IndexOf(*window));
        return;
    }
    if (layer_) RemoveChild(layer_);
}

Kui::Ref<Kui::Node> UILayer::MakeShade() {
    const auto shade = Kui::MakeRef<Shade>();
    shade->SetName(Name() + "_layer");
    shade->SetColour(Kui::Root::Current().Settings.ModalShade);
    shade->SetSize(Size());
    shade->Follow(shared_from_this(), Kui::Relation::SameSize);
    return shade;
}

void UILayer::ShowWait() {
    const std::string& pane = Kui::Root::Current().Settings.WaitingPane;
    if (pane.empty()) return;
    if (!waitPane_) waitPane_ = Kui::Root::Current().Packages().Create(pane);
    if (!waitPane_) return;
    waitPane_->SetSize(Size());
    waitPane_->Follow(shared_from_this(), Kui::Relation::SameSize);
    AddChild(waitPane_);
}

void UILayer::HideWait() {
    if (waitPane_) RemoveChild(waitPane_);
}

void UILayer::Disposing() {
    Component::Disposing();
    for (const Kui::Ref<Kui::Node>& own : {layer_, Kui::Ref<Kui::Node>(waitPane_)})
        if (own) own->Dispose();
    layer_ = nullptr;
    waitPane_ = nullptr;
}

}  // namespace Quen
