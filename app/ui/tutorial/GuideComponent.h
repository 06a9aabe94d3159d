#pragma once

#include "framework/uikit/nodes/Component.h"

namespace Quen {

// A layer of the tutorial on a window. It follows the place of its target, and is visible while the target
// is.
class GuideComponent : public Kui::Component {
public:
    Kui::Ref<Kui::Component> target;

    // `target` is a part of the window. The window's content must be the parent of this component.
    void Start(const Kui::Ref<Kui::Component>& target);

protected:
    void Disposing() override;

private:
    void Place();
    static Varnis::Task<> ShowWithTarget(std::weak_ptr<Node> self);

    Varnis::Subscription moved_;
};

}  // namespace Quen
