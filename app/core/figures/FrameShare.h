#pragma once

#include <chrono>
#include <deque>

#include "framework/core/threading/Task.h"

namespace Quen {

// Spreads work over several frames that would take long if many asked for it at once. Each frame does at
// least one piece of work, and goes on until its share of time is over:
//
//     co_await share.Turn();
//     DressSomebody();
//
// Main thread only.
class FrameShare {
public:
    explicit FrameShare(std::chrono::microseconds length) : length_(length) {}

    // Ends when it is the caller's turn: at once if this frame has time. Callers get their turns in the order
    // of their calls.
    Varnis::Task<> Turn();
    // The owner calls this once a frame.
    void BeginFrame();

private:
    using Clock = std::chrono::steady_clock;

    bool HasTime();

    const std::chrono::microseconds length_;
    bool hasBegun_ = false;
    Clock::time_point end_;
    std::deque<Varnis::TaskCompletionSource<>> waiting_;
};

}  // namespace Quen
