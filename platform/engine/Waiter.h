#pragma once

#include <cstdint>
#include <exception>
#include <memory>

#include "platform/engine/WaitInstruction.h"

namespace Engine {

class WaitQueue;

// Something that waits for the frame loop (FrameLoop::Wait). The object is its own entry in the queue, so
// waiting allocates nothing: make it a part of the waiting code, such as a coroutine's awaiter. It waits for
// one thing at a time. Destroying it cancels the wait. Main thread only.
class Waiter {
public:
    Waiter(const Waiter&) = delete;
    Waiter& operator=(const Waiter&) = delete;

    bool IsWaiting() const noexcept { return queue_ != nullptr; }
    // Ends the wait without calling OnWaitEnded.
    void Cancel() noexcept;

protected:
    Waiter() = default;
    ~Waiter() { Cancel(); }

    // Called when the wait is over. `error` is the exception of the wait instruction, or null. May begin the
    // next wait, and may destroy this object.
    virtual void OnWaitEnded(std::exception_ptr error) = 0;
    // Called when the wait can never end, since the frame loop is gone. Only free memory here. May destroy
    // this object.
    virtual void OnWaitAbandoned() noexcept = 0;

private:
    friend class WaitQueue;

    WaitQueue* queue_ = nullptr;
    Waiter* previous_ = nullptr;
    Waiter* next_ = nullptr;
    std::shared_ptr<WaitInstruction> instruction_;
    std::uint64_t number_ = 0;  // the number of the wait, in the order of their beginnings
    WaitInstruction::Elapsed began_{};
};

}  // namespace Engine
