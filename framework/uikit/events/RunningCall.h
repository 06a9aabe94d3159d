#pragma once

#include "framework/uikit/Basics.h"

namespace Kui {

class Node;

// While one lives, whatever leaves the stage stays in memory. So a handler runs to its end, also when it lets
// go of its own window. The root has one for all that arrives and for each frame, and every event has one.
class RunningCall {
public:
    RunningCall() noexcept;
    ~RunningCall();
    RunningCall(const RunningCall&) = delete;
    RunningCall& operator=(const RunningCall&) = delete;

    // Until no call runs any more.
    static void Keep(Ref<Node> node);
};

}  // namespace Kui
