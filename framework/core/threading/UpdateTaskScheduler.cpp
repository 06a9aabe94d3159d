/*
 * Keeps suspended coroutines in a queue until Update resumes them on its own thread, or a caller
 * claims one to run it inline.
 */
#include "framework/core/threading/UpdateTaskScheduler.h"

#include "framework/core/threading/MainThread.h"

namespace Varnis::Threading {

UpdateTaskScheduler::UpdateTaskScheduler(SingleThreadCollectionPool& pool)
    : pool_(pool), needsMainThread_(MainThread::IsCurrent()) {}

void UpdateTaskScheduler::Update() {
    const auto taken = pool_.AllocList<Ref<ScheduledTask>>();
    tasks_.Drain(*taken, [](const Ref<ScheduledTask>& task) { task->TryExecute(); });
}

bool UpdateTaskScheduler::TryExecuteTaskInline(const Ref<ScheduledTask>& task, bool taskWasPreviouslyQueued) {
    // A queued task has to be taken back first; if an update has already drained it, that update
    // keeps it.
    if (taskWasPreviouslyQueued && !TryDequeue(task)) return false;
    return task->TryExecute();
}

std::vector<Ref<ScheduledTask>> UpdateTaskScheduler::GetScheduledTasks() const {
    std::vector<Ref<ScheduledTask>> tasks;
    if (!tasks_.TryCopyTo(tasks)) throw NotSupportedException();
    return tasks;
}

}  // namespace Varnis::Threading
