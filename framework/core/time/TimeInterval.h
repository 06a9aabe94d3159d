#pragma once

#include <any>
#include <cstdint>
#include <utility>

#include "base/events/Event.h"
#include "framework/core/time/SystemTimeRecoder.h"

namespace Varnis {

template <class T = void>
class TimeInterval;

// Fires its handler once for every whole interval that has passed. Its owner advances it by the elapsed
// milliseconds; it has no clock and no lock. What is left over counts towards the next tick, so it does not
// drift.
template <>
class TimeInterval<void> {
public:
    explicit TimeInterval(std::int32_t intervalMS) : intervalTimeMS_(intervalMS) {}

    // Called at each tick, in the order of adding. A listener may change the interval and the passed time.
    Event<> Handler;
    // For the owner's own use.
    std::any UserTag;

    // Below 1 the timer stands still.
    std::int32_t IntervalTimeMS() const noexcept { return intervalTimeMS_; }
    // Ticks so far; for a listener the current one is counted already.
    std::int32_t TotalTickCount() const noexcept { return tickCount_; }
    // The milliseconds that count towards the next tick.
    std::int32_t TotalPassTimeMS() const noexcept { return passTimeMS_; }
    void SetPassTime(std::int32_t passTimeMS) noexcept { passTimeMS_ = passTimeMS; }

    // Whether an update ticks once at its start when TotalPassTimeMS is 0; it does by default. That is so in
    // the first update after construction or Reset, and in each one after an update that ended exactly on a
    // tick.
    void SetFirstTimeEnable(bool enable) noexcept { firstTimeEnable_ = enable; }

    void Reset() noexcept {
        passTimeMS_ = 0;
        tickCount_ = 0;
    }
    void Reset(std::int32_t intervalMS) noexcept {
        Reset();
        intervalTimeMS_ = intervalMS;
    }

    // True when at least one tick happened.
    bool Update(std::int32_t intervalMS) {
        if (intervalTimeMS_ < 1) return false;
        bool ticked = false;
        if (passTimeMS_ == 0 && firstTimeEnable_) {
            Tick();
            ticked = true;
        }
        passTimeMS_ += intervalMS;
        // A listener may stop the timer by its interval, hence the first test.
        while (intervalTimeMS_ >= 1 && passTimeMS_ >= intervalTimeMS_) {
            passTimeMS_ -= intervalTimeMS_;
            Tick();
            ticked = true;
        }
        return ticked;
    }

private:
    void Tick() {
        ++tickCount_;
        Handler();
    }

    std::int32_t intervalTimeMS_;
    std::int32_t passTimeMS_ = 0;
    std::int32_t tickCount_ = 0;
    bool firstTimeEnable_ = true;
};

TimeInterval(std::int32_t)->TimeInterval<void>;

// A timer with a tag of type T.
template <class T>
class TimeInterval : public TimeInterval<void> {
public:
    explicit TimeInterval(std::int32_t intervalMS) : TimeInterval<void>(intervalMS) {}
    TimeInterval(T tag, std::int32_t intervalMS) : TimeInterval<void>(intervalMS), Tag(std::move(tag)) {}

    T Tag{};
};

// Measures the elapsed time itself, by TickTimeMS: each update takes the time since the one before it, or
// since construction.
template <class T = void>
class SystemTimeInterval : public TimeInterval<T> {
public:
    using TimeInterval<T>::TimeInterval;

    bool Update() { return TimeInterval<T>::Update(clock_.Update()); }

private:
    SystemTimeRecoder clock_;
};

}  // namespace Varnis
