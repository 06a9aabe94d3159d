#pragma once

#include <atomic>
#include <cstdint>
#include <list>
#include <utility>

#include "framework/core/base/Ref.h"
#include "framework/core/threading/Monitor.h"
#include "framework/core/time/TimeSpanTask.h"

namespace Varnis {

class AbstractCollectionPool;

// Like TimeTaskQueue, but counts in time spans, keeps its tasks by interval, the longest first, and tells
// each handler when its call was due. Update raises the error of a handler or of an OnExit listener, and the
// other calls of that update are lost.
class TimeSpanTaskQueue {
public:
    // `pool` lends the temporary lists of each update and must outlive the queue. By default it is the shared
    // CollectionPool.
    TimeSpanTaskQueue();
    explicit TimeSpanTaskQueue(AbstractCollectionPool& pool) : pool_(pool) {}
    virtual ~TimeSpanTaskQueue() = default;

    // The time of all updates so far, without those of an empty queue.
    TimeSpan TotalTime() const;

    // Any thread may add tasks. TimeSpanTask says what the values mean.
    Ref<TimeSpanTask> AddTimeTask(TimeSpan interval, TimeSpan delay, std::int32_t repeat, bool missFire,
                                  TimeSpanTickHandler handler);
    Ref<TimeSpanTask> AddTimeTask(TimeSpan interval, TimeSpan delay, bool missFire,
                                  TimeSpanTickHandler handler) {
        return AddTimeTask(interval, delay, 0, missFire, std::move(handler));
    }
    // One call after the delay.
    Ref<TimeSpanTask> AddTimeDelay(TimeSpan delay, bool missFire, TimeSpanTickHandler handler) {
        return AddTimeTask(TimeSpan(), delay, 0, missFire, std::move(handler));
    }
    // A call every interval, without end.
    Ref<TimeSpanTask> AddTimePeriodic(TimeSpan interval, bool missFire, TimeSpanTickHandler handler) {
        return AddTimeTask(interval, TimeSpan(), 0, missFire, std::move(handler));
    }

    // Advances every task and makes the calls that fell due, with no lock held. Then the tasks that have
    // ended leave with their OnExit.
    void Update(TimeSpan interval);

    // Drops all tasks without their OnExit.
    virtual void Dispose();

private:
    AbstractCollectionPool& pool_;
    mutable Monitor lock_;
    std::list<Ref<TimeSpanTask>> tasks_;
    std::atomic<std::size_t> count_{0};  // the size of tasks_, to be read without the lock
    TimeSpan totalTime_;
};

}  // namespace Varnis
