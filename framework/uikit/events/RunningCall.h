#pragma once

#include "framework/uikit/Basics.h"

namespace Kui {

class Node;

// While a RunningCall exists, nodes that leave the stage stay in memory. So a handler can run to its end,
// even if it removes its own window. The root makes one for all that arrives and for each frame, and every
// event makes one.
class RunningCall {
public:
    RunningCall() noexcept;
    ~RunningCall();
    RunningCall(const RunningCall&) = delete;
    RunningCall& operator=(const RunningCall&) = delete;

    // Holds the node until no call is running any more.
    static void Keep(Ref<Node> node);
};

}  // namespace Kui
