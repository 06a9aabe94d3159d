#include "framework/core/time/TimeTaskQueue.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "framework/core/pool/CollectionPool.h"

namespace Varnis {

Ref<TimeTaskMS> TimeTaskQueue::AddTimeTask(std::int32_t intervalMS, std::int32_t delayMS, std::int32_t repeat,
                                           TickHandler handler) {
    const auto task = MakeRef<TimeTaskMS>(intervalMS, delayMS, repeat, std::move(handler));
    task->Resume();
    const std::scoped_lock lock(lock_);
    task->number_ = ++lastNumber_;
    tasks_.push_back(task);
    count_ = tasks_.size();
    return task;
}

void TimeTaskQueue::Update(std::int32_t intervalMS) {
    if (count_ == 0) return;
    const auto due = pool_.AllocList<Ref<TimeTaskMS>>();
    const auto finished = pool_.AllocList<Ref<TimeTaskMS>>();
    std::int32_t generation = 0;
    {
        const std::scoped_lock lock(lock_);
        generation = generation_;
        std::erase_if(tasks_, [&](const Ref<TimeTaskMS>& entry) {
            TimeTaskMS& task = *entry;
            task.Update(intervalMS);
            if (task.invokingCount_ > 0) due->Add(entry);
            // Another thread may end the task at any moment, so one look decides.
            const bool exit = task.IsExit();
            if (exit) finished->Add(entry);
            return exit;
        });
        count_ = tasks_.size();
    }

    std::int32_t exited = 0;
    try {
        for (const Ref<TimeTaskMS>& task : due->AsSpan()) task->TryInvoke(OnError);
        while (exited < finished->Count()) (*finished)[exited++]->DoExit();
    } catch (...) {
        // The next update makes the calls of these tasks that are still missing.
        PutBack(finished->AsSpan().subspan(exited), generation);
        throw;
    }
}

void TimeTaskQueue::CleanInvoke() {
    Tasks dropped;
    const std::scoped_lock lock(lock_);
    const auto tasks = pool_.AllocList<Ref<TimeTaskMS>>(tasks_);
    for (const Ref<TimeTaskMS>& task : tasks->AsSpan()) task->TryInvoke(OnError);
    Forget(dropped);
}

void TimeTaskQueue::Dispose() {
    // Tasks may hold the last reference to anything, so they are destroyed after the lock is released.
    Tasks dropped;
    const std::scoped_lock lock(lock_);
    Forget(dropped);
}

void TimeTaskQueue::Forget(Tasks& dropped) {
    dropped.swap(tasks_);
    count_ = 0;
    ++generation_;
}

void TimeTaskQueue::PutBack(std::span<const Ref<TimeTaskMS>> tasks, std::int32_t generation) {
    const std::scoped_lock lock(lock_);
    if (generation != generation_) return;
    tasks_.insert(tasks_.end(), tasks.begin(), tasks.end());
    std::sort(tasks_.begin(), tasks_.end(),
              [](const auto& a, const auto& b) { return a->number_ < b->number_; });
    count_ = tasks_.size();
}

}  // namespace Varnis
