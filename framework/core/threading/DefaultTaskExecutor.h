#pragma once

#include <utility>

#include "framework/core/threading/ITaskExecutor.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/threading/WholeMilliseconds.h"

namespace Varnis::Threading {

// Runs work on the thread pool. An exception of the work becomes the failure of its task.
class DefaultTaskExecutor {
public:
    template <class T>
    Task<T> FromResult(T result) const {
        return Task<T>::FromResult(std::move(result));
    }

    template <class Work, class... Input>
    TaskOf<Work, Input...> Execute(Work work, Input... state) const {
        return ThreadPool::Run(std::move(work), std::move(state)...);
    }
    template <class T>
    Task<T> Execute(Task<T> task) const {
        return task;
    }

    Task<> Delay(TimeSpan dueTime) const { return ThreadPool::Delay(WholeMilliseconds(dueTime)); }
    template <class Work, class Input>
    TaskOf<Work, Input> Delay(Work work, Input state, TimeSpan dueTime) const {
        return ThreadPool::RunAfter(WholeMilliseconds(dueTime), std::move(work), std::move(state));
    }
};
static_assert(ITaskExecutor<DefaultTaskExecutor>);

}  // namespace Varnis::Threading
