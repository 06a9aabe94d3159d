#include "app/screens/hud/BaseHUDComp.h"

#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"

namespace Quen {

namespace {

Kui::Ref<Kui::Component> Create(std::string_view compName) {
    UIManager::Instance().AddPackage(UITag::GameHUD);
    auto component = Utilities::GetGComponent(UITag::GameHUD, compName);
    if (!component)
        throw Varnis::InvalidOperationException("The race has no display " + std::string(compName) + ".");
    return component;
}

}  // namespace

BaseHUDComp::BaseHUDComp(std::string_view compName) : gComp(Create(compName)) {
    gComp->SetLetsFocusIn(false);
}

void BaseHUDComp::Show() {
    gComp->SetVisible(true);
    Refresh();
}

void BaseHUDComp::AddTo(const Kui::Ref<Kui::Component>& parent) {
    parent->AddChild(gComp);
    gComp->SetSize(parent->Size());
    gComp->Follow(parent, Kui::Relation::SameSize);
}

}  // namespace Quen
