/*
 * Hands out turns until the time of a frame is used up, and queues the others for later frames.
 */
#include "app/core/figures/FrameShare.h"

#include <utility>

namespace Quen {

Varnis::Task<> FrameShare::Turn() {
    if (waiting_.empty() && HasTime()) return Varnis::Task<>::FromResult();
    return waiting_.emplace_back().GetTask();
}

void FrameShare::BeginFrame() {
    hasBegun_ = false;
    while (!waiting_.empty() && HasTime()) {
        // Leaves the queue before its task ends, since the code that goes on then may call Turn.
        const auto next = std::move(waiting_.front());
        waiting_.pop_front();
        next.TrySetResult();
    }
}

// The first piece of work starts the clock.
bool FrameShare::HasTime() {
    const Clock::time_point now = Clock::now();
    if (!std::exchange(hasBegun_, true)) end_ = now + length_;
    return now < end_;
}

}  // namespace Quen
