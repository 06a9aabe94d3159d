#include "app/ui/Doors.h"

#include "framework/uikit/nodes/Component.h"
#include "framework/uikit/nodes/Group.h"

namespace Quen {

namespace {

// Hides all that belong to it.
constexpr const char* kClosed = "closed_doors";

Kui::Ref<Kui::Group> ClosedDoorsOf(Kui::Component& parent) {
    if (const auto group = parent.TryChild<Kui::Group>(kClosed)) return group;
    const auto group = Kui::MakeRef<Kui::Group>();
    group->SetName(kClosed);
    group->SetVisible(false);
    parent.AddChild(group);
    return group;
}

}  // namespace

void Doors::Lead(const Kui::Ref<Kui::Node>& button, UITag tag) {
    if (const auto parent = button->Parent(); parent && !UIDefine::Instance().IsOffered(tag))
        button->SetGroup(ClosedDoorsOf(*parent));
}

bool Doors::IsClosed(const Kui::Node& button) {
    const auto group = button.Group();
    return group && group->Name() == kClosed;
}

}  // namespace Quen
