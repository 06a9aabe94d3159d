#pragma once

#include <concepts>

#include "framework/core/threading/Task.h"
#include "framework/core/types/TimeSpan.h"

namespace Varnis::Threading {

// What all executors offer: they run work and hand out its task, and differ only in where the work runs.
//
//     Execute(work)         the task ends with what the work returns, or as the task that it returns
//     Execute(work, state)  the same, for work that takes a state
//     Execute(task)         ends as a task does that runs already
//     Delay(dueTime)        ends when the time is over
//     Delay(work, state, dueTime)
//     FromResult(result)    a task that has ended
//
// A function that takes any executor has to be a template, since these operations are templates.
template <class Executor>
concept ITaskExecutor = requires(Executor& executor, void (*action)(int), int (*function)(),
                                 Task<int> (*asynchronous)(), Task<int> task, TimeSpan dueTime) {
    { executor.FromResult(0) } -> std::same_as<Task<int>>;
    { executor.Execute(action, 0) } -> std::same_as<Task<>>;
    { executor.Execute(function) } -> std::same_as<Task<int>>;
    { executor.Execute(asynchronous) } -> std::same_as<Task<int>>;
    { executor.Execute(task) } -> std::same_as<Task<int>>;
    { executor.Delay(dueTime) } -> std::same_as<Task<>>;
    { executor.Delay(action, 0, dueTime) } -> std::same_as<Task<>>;
};

}  // namespace Varnis::Threading
