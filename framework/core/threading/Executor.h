#pragma once

#include <cstdint>
#include <functional>

#include "framework/core/base/Ref.h"

namespace Varnis::Concurrent {

// Work that was handed in.
class Future {
public:
    virtual ~Future() = default;

    // Counts the work of one executor, beginning with 1.
    virtual std::int64_t ID() const = 0;
    // Prevents every run that has not begun. Answers IsCancelled.
    virtual bool Cancel() = 0;
    virtual bool IsCancelled() const = 0;
};

// Runs work on other threads. Times are milliseconds.
class Executor {
public:
    virtual ~Executor() = default;

    virtual Ref<Future> Execute(std::function<void()> command) = 0;
    // Once, after the delay.
    virtual Ref<Future> Schedule(std::function<void()> r, std::int32_t delay) = 0;
    // After `initial`, and then every `period` until it is cancelled. A period below 1 is none.
    virtual Ref<Future> ScheduleAtFixedRate(std::function<void()> r, std::int32_t initial,
                                            std::int32_t period) = 0;
};

}  // namespace Varnis::Concurrent
