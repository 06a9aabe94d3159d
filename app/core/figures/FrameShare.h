#pragma once

#include <chrono>
#include <deque>

#include "framework/core/threading/Task.h"

namespace Quen {

// Spreads over frames what takes long when many ask for it at once. A frame goes on with it for as long as
// its share of time lasts, and does one piece of it at least:
//
//     co_await share.Turn();
//     DressSomebody();
//
// Main thread only.
class FrameShare {
public:
    explicit FrameShare(std::chrono::microseconds length) : length_(length) {}

    // Ends when it is the caller's turn, at once if this frame has time. They come in their order.
    Varnis::Task<> Turn();
    // For its owner, once a frame.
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
