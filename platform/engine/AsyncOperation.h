#pragma once

#include <functional>
#include <memory>

#include "base/events/Event.h"
#include "platform/engine/WaitInstruction.h"

namespace Engine {

class FrameLoop;
class MainThread;

// Something that takes more than a frame: a request, a load. A step routine yields it, everyone else hands it
// to FrameLoop::Wait or listens. Main thread only.
class AsyncOperation : public WaitInstruction, public std::enable_shared_from_this<AsyncOperation> {
public:
    // May turn true within a frame, and without one. Those who wait go on in the next update.
    virtual bool IsDone() const noexcept { return done_; }

    // Calls `listener` once when the operation is done; at once, if it is already.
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
