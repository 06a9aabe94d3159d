#pragma once

#include <cstdint>
#include <functional>

#include "framework/core/base/Ref.h"

namespace Varnis::Concurrent {

// Work that was given to an Executor.
class Future {
public:
    virtual ~Future() = default;

    // The number of the work among all that its executor was given, beginning with 1.
    virtual std::int64_t ID() const = 0;
    // Prevents all runs that have not begun. Returns IsCancelled().
    virtual bool Cancel() = 0;
    virtual bool IsCancelled() const = 0;
};

// Runs work on other threads. Times are milliseconds.
class Executor {
public:
    virtual ~Executor() = default;

    virtual Ref<Future> Execute(std::function<void()> command) = 0;
    // Runs the work once, after the delay.
    virtual Ref<Future> Schedule(std::function<void()> r, std::int32_t delay) = 0;
    // Runs the work after `initial` and then every `period` until it is cancelled; only once if the period is
    // below 1.
    virtual Ref<Future> ScheduleAtFixedRate(std::function<void()> r, std::int32_t initial,
                                            std::int32_t period) = 0;
};

}  // namespace Varnis::Concurrent
