/*
 * Gathers the parent's children that name this group as theirs, wraps the group around them, and
 * later passes its own moves on to them as the same offset.
 */
#include "framework/uikit/nodes/Group.h"

#include "framework/uikit/nodes/Component.h"

namespace Kui {

std::vector<Ref<Node>> Group::Members() const {
    std::vector<Ref<Node>> members;
    if (const auto parent = Parent())
        for (const Ref<Node>& child : parent->Children())
            if (child->Group().Get() == this) members.push_back(child);
    return members;
}

void Group::Fit() {
    Rectangle all;
    for (const Ref<Node>& member : Members()) {
        const Rectangle area = member->ToParent()(Rectangle(0, 0, member->Size().X, member->Size().Y));
        all = all.IsEmpty() ? area : Rectangle::Union(all, area);
    }
    // SetSize and SetPosition can both end in HearMove, which would push the members along while
    // the group only settles around them.
    isFitting_ = true;
    SetSize(all.Size());
    SetPosition(all.Location());
    isFitting_ = false;
}

void Group::HearMove(const Vector2& formerPosition) {
    if (isFitting_) return;
    for (const Ref<Node>& member : Members())
        member->SetPosition(member->Position() + Position() - formerPosition);
}

}  // namespace Kui
