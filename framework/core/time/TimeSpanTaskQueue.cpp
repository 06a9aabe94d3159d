#include "framework/core/time/TimeSpanTaskQueue.h"

#include <mutex>

#include "framework/core/collections/CollectionsExt.h"
#include "framework/core/pool/CollectionPool.h"

namespace Varnis {

TimeSpanTaskQueue::TimeSpanTaskQueue() : TimeSpanTaskQueue(CollectionPool::Shared()) {}

TimeSpan TimeSpanTaskQueue::TotalTime() const {
    const std::scoped_lock lock(lock_);
    return totalTime_;
}

Ref<TimeSpanTask> TimeSpanTaskQueue::AddTimeTask(TimeSpan interval, TimeSpan delay, std::int32_t repeat,
                                                 bool missFire, TimeSpanTickHandler handler) {
    const auto task = MakeRef<TimeSpanTask>(interval, delay, repeat, missFire, std::move(handler));
    task->Resume();
    const std::scoped_lock lock(lock_);
    CollectionsExt::SortedInsert(tasks_, task, [](const auto& a, const auto& b) { return a->CompareTo(*b); });
    count_ = tasks_.size();
    return task;
}

void TimeSpanTaskQueue::Update(TimeSpan interval) {
    if (count_ == 0) return;
    const auto due = pool_.AllocList<std::pair<Ref<TimeSpanTask>, TimeSpan>>();
    const auto finished = pool_.AllocList<Ref<TimeSpanTask>>();
    {
        const std::scoped_lock lock(lock_);
        totalTime_ += interval;
        std::erase_if(tasks_, [&](const Ref<TimeSpanTask>& task) {
            task->Update(interval, [&](TimeSpan time) { due->Add({task, time}); });
            if (task->IsExit()) finished->Add(task);
            return task->IsExit();
        });
        count_ = tasks_.size();
    }
    for (const auto& [task, time] : due->AsSpan()) task->Invoke(time);
    for (const Ref<TimeSpanTask>& task : finished->AsSpan()) task->DoExit();
}

void TimeSpanTaskQueue::Dispose() {
    // Tasks may hold the last reference to anything, so they are destroyed after the lock is released.
    std::list<Ref<TimeSpanTask>> dropped;
    const std::scoped_lock lock(lock_);
    dropped.swap(tasks_);
    count_ = 0;
}

}  // namespace Varnis
