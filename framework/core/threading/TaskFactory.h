#pragma once

#include <chrono>
#include <coroutine>
#include <memory>
#include <type_traits>
#include <utility>

#include "framework/core/threading/TaskExt.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/threading/UpdateTaskScheduler.h"

namespace Varnis::Threading {

// co_await Ended(task): waits until the task has ended in any way, and takes neither result nor failure. Goes
// on where the task was completed.
template <class T>
class Ended {
public:
    explicit Ended(Task<T> task) : task_(std::move(task)) {}

    bool await_ready() const { return task_.IsCompleted(); }
    void await_suspend(std::coroutine_handle<> waiting) const {
        const Task<T> task = task_;
        task.OnComplete([rest = MakeRef<ScheduledTask>(waiting)](const Task<T>&) { rest->TryExecute(); });
    }
    void await_resume() const noexcept {}

private:
    Task<T> task_;
};

// Makes tasks that end in the updates of one scheduler, which it does not keep alive. Any thread may use it.
class TaskFactory {
public:
    explicit TaskFactory(const Ref<UpdateTaskScheduler>& scheduler) : scheduler_(scheduler.Shared()) {}

    // Calls work(state...) in the next update. Work that returns a task ends as Continue of that task. When
    // the scheduler is disposed, nothing is called and the task fails with ObjectDisposedException.
    template <class Work, class... Input>
    TaskOf<Work, Input...> Start(Work work, Input... state) const {
        return StartAfter({}, std::move(work), std::move(state)...);
    }

    // Like Start, but not before the delay is over.
    template <class Work, class... Input>
    TaskOf<Work, Input...> StartAfter(std::chrono::milliseconds delay, Work work, Input... state) const {
        return Run(*this, delay, std::move(work), std::move(state)...);
    }

    // Ends in the first update after `task` has ended. If `task` failed or was cancelled, the new task ends
    // with the type's default value, and a failure is logged. The failure of a Task<> is not taken here, so
    // it reaches the process's failure handler.
    template <class T>
    Task<T> Continue(Task<T> task) const {
        return Follow(scheduler_, std::move(task));
    }

private:
    // A coroutine keeps its parameters, not the object that it was called on.
    template <class Work, class... Input>
    static TaskOf<Work, Input...> Run(TaskFactory factory, std::chrono::milliseconds delay, Work work,
                                      Input... state) {
        if (delay.count() > 0) co_await ThreadPool::Enter(delay);
        if (!co_await NextUpdate(factory.scheduler_)) throw ObjectDisposedException();
        if constexpr (IsTask<ResultOf<Work, Input...>>) {
            co_return co_await factory.Continue(work(std::move(state)...));
        } else {
            co_return work(std::move(state)...);
        }
    }

    template <class T>
    static Task<T> Follow(std::weak_ptr<UpdateTaskScheduler> scheduler, Task<T> task) {
        co_await Ended(task);
        co_await NextUpdate(scheduler);
        if constexpr (!std::is_void_v<T>) co_return TaskExt::GetResultAs(task);
    }

    std::weak_ptr<UpdateTaskScheduler> scheduler_;
};

}  // namespace Varnis::Threading
