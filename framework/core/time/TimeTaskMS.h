#pragma once

#include <any>
#include <atomic>
#include <cstdint>
#include <exception>
#include <mutex>
#include <utility>

#include "base/events/Event.h"
#include "framework/core/base/Disposable.h"

namespace Varnis {

class TimeTaskMS;

// Called each time the task fires.
using TickHandler = Listener<TimeTaskMS&>;

// A timer in a TimeTaskQueue: it calls its handler after a delay, then once every interval. To cancel it,
// dispose it; to drop the reference is not enough. Any thread may dispose it; everything else belongs to the
// thread that polls the queue.
class TimeTaskMS : public Disposable {
public:
    // Milliseconds; 0 or less is no interval or no delay. With neither, the task has ended from the start.
    // `repeat` is the number of calls by interval, not counting the one at the end of the delay; 0 or less is
    // endless.
    TimeTaskMS(std::int32_t intervalMS, std::int32_t delayMS, std::int32_t repeat, TickHandler handler)
        : IntervalTimeMS(intervalMS),
          DelayTimeMS(delayMS),
          RepeatCount(repeat),
          handler_(std::move(handler)) {
        AsSynchronizedDisposing();
        Reset();
    }

    // A change counts from the next update on, but that of the delay only after Reset.
    std::int32_t IntervalTimeMS;
    std::int32_t DelayTimeMS;
    std::int32_t RepeatCount;

private:
    // An update reads these fields of every task, so they lie side by side, before everything else.
    std::int32_t passTimeMS_ = 0;  // towards the next call
    std::int32_t delayTimer_ = 0;  // 0 once the delay has passed
    std::int32_t repeatTick_ = 0;
    std::int32_t invokingCount_ = 0;  // calls that are due and not made yet
    std::int32_t tickCount_ = 0;
    bool running_ = false;
    std::atomic<bool> exit_{false};

public:
    // For the owner's own use; emptied when the task ends.
    std::any UserData;

    // Raised by the queue when the task has ended and its last calls are made, also after Dispose.
    Event<TimeTaskMS&> OnExit;

    bool IsRunning() const noexcept { return running_; }
    bool IsExit() const noexcept { return exit_.load(std::memory_order_relaxed); }
    // Calls that are complete; inside the handler its own does not count yet.
    std::int32_t TickCount() const noexcept { return tickCount_; }

    // No time passes for a paused task.
    void Pause() noexcept { running_ = false; }
    void Resume() noexcept { running_ = true; }

    // Starts from the beginning: delay, repetitions and tick count. Does not bring back a task that has
    // ended.
    void Reset() noexcept {
        if (IntervalTimeMS <= 0 && DelayTimeMS <= 0) {
            running_ = false;
            exit_ = true;
            return;
        }
        passTimeMS_ = 0;
        delayTimer_ = DelayTimeMS;
        running_ = true;
        repeatTick_ = 0;
        tickCount_ = 0;
    }

protected:
    void Disposing() override {
        exit_ = true;
        DropHandler();
    }

private:
    friend class TimeTaskQueue;

    // Counts the calls that fall due, but makes none.
    void Update(std::int32_t intervalMS) noexcept {
        if (IsExit() || !running_) return;
        passTimeMS_ += intervalMS;
        if (delayTimer_ >= 1) {
            if (passTimeMS_ < delayTimer_) return;
            passTimeMS_ -= delayTimer_;
            delayTimer_ = 0;
            ++invokingCount_;
            if (IntervalTimeMS <= 0) exit_ = true;
        }
        if (IntervalTimeMS <= 0) return;
        while (passTimeMS_ >= IntervalTimeMS) {
            passTimeMS_ -= IntervalTimeMS;
            ++invokingCount_;
            if (RepeatCount > 0 && ++repeatTick_ >= RepeatCount) {
                exit_ = true;
                return;
            }
        }
    }

    // Makes the calls that are due. An error goes to `onError` or, when nobody listens there, to the caller.
    void TryInvoke(const Event<const std::exception_ptr&>& onError) {
        while (invokingCount_ > 0) {
            --invokingCount_;
            try {
                Handler()(*this);
            } catch (...) {
                if (onError.IsEmpty()) throw;
                onError(std::current_exception());
            }
            ++tickCount_;
        }
    }

    void DoExit() {
        OnExit(*this);
        OnExit.Clear();
        UserData.reset();
        DropHandler();
    }

    // Another thread may drop the handler at any time, so each call works on its own copy.
    TickHandler Handler() const {
        const std::scoped_lock lock(handlerLock_);
        return handler_;
    }
    void DropHandler() {
        TickHandler dropped;
        const std::scoped_lock lock(handlerLock_);
        std::swap(dropped, handler_);
    }

    mutable std::mutex handlerLock_;
    TickHandler handler_;
    std::int64_t number_ = 0;  // grows in the order of adding
};

}  // namespace Varnis
