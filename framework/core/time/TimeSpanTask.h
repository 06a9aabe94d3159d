#pragma once

#include <any>
#include <cstdint>
#include <string>
#include <utility>

#include "base/events/Event.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/types/TimeSpan.h"

namespace Varnis {

class TimeSpanTask;

// Called each time the task fires, with the task's own running time at which the call fell due.
using TimeSpanTickHandler = Listener<TimeSpanTask&, TimeSpan>;

// A timer in a TimeSpanTaskQueue. Disposing it cancels it without an OnExit. It belongs to the thread that
// polls the queue.
class TimeSpanTask : public Disposable {
public:
    // Zero or less is no interval or no delay. With neither, the task has ended from the start.
    TimeSpanTask(TimeSpan interval, TimeSpan delay, std::int32_t repeat, bool missFire,
                 TimeSpanTickHandler handler)
        : IntervalTime(interval),
          DelayTime(delay),
          RepeatCount(repeat),
          MissFire(missFire),
          handler_(std::move(handler)) {
        Reset();
    }

    TimeSpan IntervalTime;
    TimeSpan DelayTime;
    // The number of calls by interval, not counting the one at the end of the delay; 0 or less is endless.
    std::int32_t RepeatCount;
    // True: an update makes a call for each interval that has passed, and the schedule holds. False: it makes
    // one at most and drops the time left over.
    bool MissFire;
    // For the owner's own use; emptied when the task ends.
    std::any UserData;

    // Raised by the queue when the task has ended and its last calls are made.
    Event<TimeSpanTask&> OnExit;

    bool IsRunning() const noexcept { return running_; }
    bool IsExit() const noexcept { return exit_; }
    // Calls that were made, failed ones too.
    std::int32_t TickCount() const noexcept { return tickCount_; }

    // No time passes for a paused task.
    void Pause() noexcept { running_ = false; }
    void Resume() noexcept { running_ = true; }

    // Starts from the beginning: delay, repetitions and tick count. Does not bring back a task that has
    // ended.
    void Reset() noexcept {
        if (IntervalTime <= TimeSpan() && DelayTime <= TimeSpan()) {
            running_ = false;
            exit_ = true;
            return;
        }
        running_ = true;
        passTime_ = TimeSpan();
        delayTime_ = DelayTime;
        repeatTick_ = 0;
        tickCount_ = 0;
    }

    // Orders by interval, the longest first: negative when this task comes before the other.
    std::int32_t CompareTo(const TimeSpanTask& other) const noexcept {
        if (IntervalTime == other.IntervalTime) return 0;
        return IntervalTime > other.IntervalTime ? -1 : 1;
    }

    std::string ToString() const {
        return "d-" + DelayTime.ToString() + " i-" + IntervalTime.ToString() + " r-" +
               std::to_string(RepeatCount);
    }

protected:
    void Disposing() override {
        OnExit.Clear();
        handler_ = nullptr;
        exit_ = true;
    }

private:
    friend class TimeSpanTaskQueue;

    // Calls fallDue(time) for each call to make; makes none itself.
    template <class FallDue>
    void Update(TimeSpan interval, FallDue fallDue) {
        if (exit_ || !running_) return;
        totalTime_ += interval;
        passTime_ += interval;
        if (delayTime_ > TimeSpan()) {
            if (passTime_ < delayTime_) return;
            passTime_ -= delayTime_;
            delayTime_ = TimeSpan();
            fallDue(totalTime_ - passTime_);
            if (IntervalTime <= TimeSpan()) exit_ = true;
        }
        if (IntervalTime <= TimeSpan()) return;
        while (passTime_ >= IntervalTime) {
            passTime_ -= IntervalTime;
            fallDue(totalTime_ - passTime_);
            if (RepeatCount > 0 && ++repeatTick_ >= RepeatCount) {
                exit_ = true;
                return;
            }
            if (!MissFire) passTime_ = TimeSpan();
        }
    }

    void Invoke(TimeSpan tickTime) {
        // A handler that disposes its task must outlive its own call.
        const TimeSpanTickHandler handler = handler_;
        try {
            handler(*this, tickTime);
        } catch (...) {
            ++tickCount_;
            throw;
        }
        ++tickCount_;
    }

    void DoExit() {
        OnExit(*this);
        OnExit.Clear();
        UserData.reset();
        handler_ = nullptr;
    }

    TimeSpanTickHandler handler_;
    TimeSpan totalTime_;  // all time that passed while running
    TimeSpan passTime_;   // towards the next call
    TimeSpan delayTime_;  // zero once the delay has passed
    std::int32_t repeatTick_ = 0;
    std::int32_t tickCount_ = 0;
    bool running_ = false;
    bool exit_ = false;
};

}  // namespace Varnis
