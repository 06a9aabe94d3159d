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

// The sister of TimeTaskQueue that counts in time spans, keeps its tasks by interval, the longest first, and
// tells each handler when its call was due. An error of a handler or of an OnExit listener leaves Update, and
// what that update had still to call is lost.
class TimeSpanTaskQueue {
public:
    // The pool lends the scratch lists of each update, and outlives the queue. Without one it is the shared
    // CollectionPool.
    TimeSpanTaskQueue();
    explicit TimeSpanTaskQueue(AbstractCollectionPool& pool) : pool_(pool) {}
    virtual ~TimeSpanTaskQueue() = default;

    // How far the queue has advanced. An empty queue stands still.
    TimeSpan TotalTime() const;

    // These may be called on any thread. TimeSpanTask says what the values mean.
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

    // Forgets all tasks, which do not hear of it.
    virtual void Dispose();

private:
    AbstractCollectionPool& pool_;
    mutable Monitor lock_;
    std::list<Ref<TimeSpanTask>> tasks_;
    std::atomic<std::size_t> count_{0};  // of tasks_, for a look without the lock
    TimeSpan totalTime_;
};

}  // namespace Varnis
