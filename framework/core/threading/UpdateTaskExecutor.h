#pragma once

#include <utility>

#include "framework/core/base/Ref.h"
#include "framework/core/threading/ITaskExecutor.h"
#include "framework/core/threading/TaskFactory.h"
#include "framework/core/threading/UpdateActionTaskQueue.h"
#include "framework/core/threading/UpdateTaskScheduler.h"
#include "framework/core/threading/WholeMilliseconds.h"

namespace Varnis::Threading {

// Runs work on the thread that calls Update, mostly the main thread once per frame. Made and disposed on that
// thread; any thread may hand in work, and awaits its task as usual.
//
//     const Task<int> count = executor.Execute([&] { return scene.CountPlayers(); });
//
// An update runs the work of Execute first and then the actions of QueueTask, each in the order in which they
// came. An error in the work of Execute only ends its own task.
class UpdateTaskExecutor : public UpdateActionTaskQueue {
public:
    UpdateTaskExecutor() : UpdateActionTaskQueue("UpdateTaskExecutor") {}

    const Threading::TaskFactory& TaskFactory() const noexcept { return factory_; }

    void Update() override {
        scheduler_->Update();
        UpdateActionTaskQueue::Update();
    }

    template <class T>
    Task<T> FromResult(T result) const {
        return Task<T>::FromResult(std::move(result));
    }

    // The work runs in the next update. If it returns a task, or if a task is given, the result comes as from
    // TaskFactory::Continue: in an update, and with a default value in place of a failure.
    template <class Work, class... Input>
    TaskOf<Work, Input...> Execute(Work work, Input... state) const {
        return factory_.Start(std::move(work), std::move(state)...);
    }
    template <class T>
    Task<T> Execute(Task<T> task) const {
        return factory_.Continue(std::move(task));
    }

    Task<> Delay(TimeSpan dueTime) const { return Execute(ThreadPool::Delay(WholeMilliseconds(dueTime))); }
    template <class Work, class Input>
    TaskOf<Work, Input> Delay(Work work, Input state, TimeSpan dueTime) const {
        return factory_.StartAfter(WholeMilliseconds(dueTime), std::move(work), std::move(state));
    }

protected:
    // Queued work still runs, so that no task stays open for ever.
    void Disposing() override {
        scheduler_->Dispose();
        UpdateActionTaskQueue::Disposing();
    }

private:
    const Ref<UpdateTaskScheduler> scheduler_ = MakeRef<UpdateTaskScheduler>(ObjectPool());
    const Threading::TaskFactory factory_{scheduler_};
};
static_assert(ITaskExecutor<UpdateTaskExecutor>);

}  // namespace Varnis::Threading
