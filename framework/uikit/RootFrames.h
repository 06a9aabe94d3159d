#pragma once

#include "framework/events/Listener.h"
#include "framework/uikit/nodes/Root.h"

namespace Kui {

// Lets a root take part in the frames of the running application: what arrives in the window goes to the
// root, then time passes there, and what it shows is drawn over everything else.
class RootFrames {
public:
    explicit RootFrames(Ref<Root> root);
    ~RootFrames();

private:
    void Update();

    const Ref<Root> root_;
    double realSeconds_;
    const Varnis::Subscription update_;
    const Varnis::Subscription draw_;
};

}  // namespace Kui
