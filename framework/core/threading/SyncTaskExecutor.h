#pragma once

#include <type_traits>
#include <utility>

#include "framework/core/threading/DefaultTaskExecutor.h"

namespace Varnis::Threading {

// Runs work at once, on the calling thread. What the work throws reaches the caller. Delays end on the thread
// pool, like those of DefaultTaskExecutor.
class SyncTaskExecutor : private DefaultTaskExecutor {
public:
    using DefaultTaskExecutor::Delay;
    using DefaultTaskExecutor::FromResult;

    template <class Work, class... Input>
    TaskOf<Work, Input...> Execute(Work work, Input... state) const {
        using Result = ResultOf<Work, Input...>;
        if constexpr (IsTask<Result>) {
            return work(std::move(state)...);
        } else if constexpr (std::is_void_v<Result>) {
            work(std::move(state)...);
            return Task<>::FromResult();
        } else {
            return FromResult<std::decay_t<Result>>(work(std::move(state)...));
        }
    }
    template <class T>
    Task<T> Execute(Task<T> task) const {
        return task;
    }
};
static_assert(ITaskExecutor<SyncTaskExecutor>);

}  // namespace Varnis::Threading
