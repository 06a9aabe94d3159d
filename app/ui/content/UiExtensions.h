#pragma once

#include "framework/uikit/nodes/Component.h"
#include "framework/uikit/nodes/Group.h"

namespace Quen {

class UiExtensions {
public:
    // Hide and Show change all children of `parent` that belong to the group. With `focus_redraw` the group
    // is then fitted around them.
    static void Hide(const Kui::Ref<Kui::Group>& group, const Kui::Component& parent,
                     bool focus_redraw = false) {
        SetVisible(group, parent, false, focus_redraw);
    }
    static void Show(const Kui::Ref<Kui::Group>& group, const Kui::Component& parent,
                     bool focus_redraw = false) {
        SetVisible(group, parent, true, focus_redraw);
    }

    // Returns the node.
    template <class T>
    static const Kui::Ref<T>& SetBlur(const Kui::Ref<T>& node) {
        node->SetBlur(0.2F);
        return node;
    }

private:
    static void SetVisible(const Kui::Ref<Kui::Group>& group, const Kui::Component& parent, bool isVisible,
                           bool focus_redraw) {
        for (const Kui::Ref<Kui::Node>& child : parent.Children())
            if (child->Group() == group) child->SetVisible(isVisible);
        if (focus_redraw) group->Fit();
    }
};

}  // namespace Quen
