#pragma once

#include "framework/uikit/nodes/Component.h"

namespace Quen {

// What the tutorial lays over a window. It stands where its target stands, and shows when one sees that.
class GuideComponent : public Kui::Component {
public:
    Kui::Ref<Kui::Component> target;

    // Follows a part of the window, whose content is the parent of this.
    void Start(const Kui::Ref<Kui::Component>& target);

protected:
    void Disposing() override;

private:
    void Place();
    static Varnis::Task<> ShowWithTarget(std::weak_ptr<Node> self);

    Varnis::Subscription moved_;
};

}  // namespace Quen
