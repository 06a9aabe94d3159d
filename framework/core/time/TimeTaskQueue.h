#pragma once

#include <atomic>
#include <cstdint>
#include <exception>
#include <span>
#include <vector>

#include "base/events/Event.h"
#include "framework/core/base/Ref.h"
#include "framework/core/threading/Monitor.h"
#include "framework/core/time/SystemTimeRecoder.h"
#include "framework/core/time/TimeTaskMS.h"

namespace Varnis {

class AbstractCollectionPool;

// Timers without a thread: their owner polls the queue with the elapsed milliseconds, and the handlers run
// inside that poll, with no lock held. Any thread may add tasks, but only one polls.
//
// A handler's error goes to OnError, and the other calls are made. Without a listener there, Update raises
// the error, and the next update makes the calls that are still due.
class TimeTaskQueue {
public:
    // `pool` lends the temporary lists of each update and must outlive the queue.
    explicit TimeTaskQueue(AbstractCollectionPool& pool) : pool_(pool) {}
    virtual ~TimeTaskQueue() = default;

    Event<const std::exception_ptr&> OnError;

    // The first call comes after the delay, the others follow by interval: TimeTaskMS has the details.
    Ref<TimeTaskMS> AddTimeTask(std::int32_t intervalMS, std::int32_t delayMS, std::int32_t repeat,
                                TickHandler handler);
    // One call after the delay.
    Ref<TimeTaskMS> AddTimeDelayMS(std::int32_t delayMS, TickHandler handler) {
        return AddTimeTask(0, delayMS, 0, std::move(handler));
    }
    // A call every interval, without end.
    Ref<TimeTaskMS> AddTimePeriodicMS(std::int32_t intervalMS, TickHandler handler) {
        return AddTimeTask(intervalMS, 0, 0, std::move(handler));
    }

    // Advances every task and makes the calls that fell due, task by task in the order of adding. An update
    // that spans several intervals makes a call for each. Then the tasks that have ended leave with their
    // OnExit.
    void Update(std::int32_t intervalMS);

    // Makes the calls that are due and not made, under the lock, and drops all tasks without their OnExit.
    void CleanInvoke();

    // Drops all tasks without their OnExit.
    virtual void Dispose();

private:
    using Tasks = std::vector<Ref<TimeTaskMS>>;

    void Forget(Tasks& dropped);
    void PutBack(std::span<const Ref<TimeTaskMS>> tasks, std::int32_t generation);

    AbstractCollectionPool& pool_;
    Monitor lock_;
    Tasks tasks_;                        // by number
    std::atomic<std::size_t> count_{0};  // the size of tasks_, to be read without the lock
    std::int64_t lastNumber_ = 0;
    std::int32_t generation_ = 0;  // changes when all tasks are dropped
};

// Measures the elapsed time itself, by TickTimeMS.
class SystemTimeTaskQueue : public TimeTaskQueue {
public:
    using TimeTaskQueue::TimeTaskQueue;

    void Update() { TimeTaskQueue::Update(clock_.Update()); }

private:
    SystemTimeRecoder clock_;
};

}  // namespace Varnis
