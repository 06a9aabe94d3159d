#pragma once

#include <functional>
#include <memory>

#include "base/events/Event.h"
#include "platform/engine/WaitInstruction.h"

namespace Engine {

class FrameLoop;
class MainThread;

// Something that takes more than a frame: a request, a load. A step routine yields it; other code passes it
// to FrameLoop::Wait or listens to OnCompleted. Main thread only.
class AsyncOperation : public WaitInstruction, public std::enable_shared_from_this<AsyncOperation> {
public:
    // Can become true at any time, also while no frame runs. A wait for the operation ends in the next
    // update.
    virtual bool IsDone() const noexcept { return done_; }

    // Calls `listener` once when the operation is done, or at once if it is done already.
    [[nodiscard]] Varnis::Subscription OnCompleted(std::function<void()> listener);

    bool KeepWaiting(const Elapsed&) final { return !IsDone(); }

protected:
    explicit AsyncOperation(const FrameLoop& loop);

    void Complete();

private:
    const std::shared_ptr<MainThread> mainThread_;
    bool done_ = false;
    Varnis::Event<> completed_;
};

}  // namespace Engine
