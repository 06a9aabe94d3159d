#pragma once

#include <atomic>
#include <coroutine>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "framework/core/base/Disposable.h"
#include "framework/core/base/Ref.h"
#include "framework/core/pool/CollectionPool.h"
#include "framework/core/threading/DrainQueue.h"
#include "framework/core/threading/Task.h"

namespace Varnis::Threading {

// The rest of a coroutine that waits for the right thread. It runs at most once. If it never runs, the
// destructor frees its memory.
class ScheduledTask {
public:
    explicit ScheduledTask(std::coroutine_handle<> rest) : rest_(rest.address()) {}
    ScheduledTask(const ScheduledTask&) = delete;
    ScheduledTask& operator=(const ScheduledTask&) = delete;
    ~ScheduledTask() {
        if (const std::coroutine_handle<> rest = Take()) rest.destroy();
    }

    // Runs it on the calling thread; false when it was run or taken before.
    bool TryExecute() {
        const std::coroutine_handle<> rest = Take();
        if (rest) rest.resume();
        return static_cast<bool>(rest);
    }

    // Leaves it to the caller, who has to resume or destroy it; null when it was run or taken before.
    std::coroutine_handle<> Take() noexcept {
        return std::coroutine_handle<>::from_address(rest_.exchange(nullptr));
    }

private:
    std::atomic<void*> rest_;
};

// Runs tasks on the thread that calls Update. That thread also has to dispose the scheduler. Any thread may
// call the functions that take or return tasks.
class UpdateTaskScheduler : public Disposable {
public:
    // Made on the thread that will call Update. `pool` lends temporary lists and must outlive the last
    // update.
    explicit UpdateTaskScheduler(SingleThreadCollectionPool& pool);

    SingleThreadCollectionPool& ObjectPool() const noexcept { return pool_; }

    // Runs everything that is pending now, in order. What is queued meanwhile waits for the next update.
    void Update();

    // The task runs in the next update. After Dispose there may be none.
    void QueueTask(Ref<ScheduledTask> task) { tasks_.Enqueue(std::move(task)); }
    // Takes back a task; false when it is not pending any more.
    bool TryDequeue(const Ref<ScheduledTask>& task) { return tasks_.TryRemove(task); }
    // Runs the task on the calling thread; false when another thread has run or taken it.
    bool TryExecuteTaskInline(const Ref<ScheduledTask>& task, bool taskWasPreviouslyQueued);
    // A copy of what is pending. Raises NotSupportedException when another thread is just using the queue.
    std::vector<Ref<ScheduledTask>> GetScheduledTasks() const;

    static constexpr std::int32_t MaximumConcurrencyLevel = 1;

    // Whether tasks here run on the main thread, so that it can't block until they have ended.
    bool NeedsMainThread() const noexcept { return needsMainThread_; }

protected:
    // Runs what is pending a last time.
    void Disposing() override { Update(); }

private:
    SingleThreadCollectionPool& pool_;
    const bool needsMainThread_;
    DrainQueue<Ref<ScheduledTask>> tasks_;
};

// co_await NextUpdate(scheduler): the rest of the coroutine runs in the next update, and the result is true.
// It is false when there is no such update, because the scheduler is disposed or gone: then the rest runs at
// once, on the current thread.
class NextUpdate {
public:
    explicit NextUpdate(std::weak_ptr<UpdateTaskScheduler> scheduler) : scheduler_(std::move(scheduler)) {}

    bool await_ready() const noexcept { return false; }

    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> waiting) {
        if (const auto scheduler = scheduler_.lock()) {
            note_.Begin(waiting, scheduler->NeedsMainThread());
            const auto task = MakeRef<ScheduledTask>(waiting);
            // Once it is queued, the coroutine may go on or be gone at any moment, and this object with it.
            scheduler->QueueTask(task);
            if (!scheduler->IsDisposed() || !scheduler->TryDequeue(task) || !task->Take()) return true;
        }
        inUpdate_ = false;
        return false;
    }

    bool await_resume() noexcept {
        note_.End();
        return inUpdate_;
    }

private:
    std::weak_ptr<UpdateTaskScheduler> scheduler_;
    Varnis::Detail::WaitNote note_;
    bool inUpdate_ = true;
};

}  // namespace Varnis::Threading
