#pragma once

#include <utility>

#include "framework/core/await/Process.h"
#include "framework/core/threading/Task.h"
#include "platform/engine/StepRoutine.h"

namespace Global::Common::CoroutineAwaiter::Extensions {

// Completes with the exit code of the child process.
inline Varnis::Task<int> GetAwaiter(const Varnis::Process& process) {
    const Varnis::TaskCompletionSource<int> source;
    process.OnExited([source](int exitCode) { source.TrySetResult(exitCode); });
    return source.GetTask();
}

// Ends as `task` does, without its result.
template <class T>
Varnis::Task<> WrapErrors(Varnis::Task<T> task) {
    co_await std::move(task);
}

// A step routine that waits for the task, frame by frame, and raises its error.
inline Engine::StepRoutine AsIEnumerator(Varnis::Task<> task) {
    while (!task.IsCompleted()) co_yield nullptr;
    task.GetResult();
}

// Like AsIEnumerator above, but yields T's default while it waits and the task's result in the end.
template <class T>
Engine::StepRoutineOf<T> AsIEnumerator(Varnis::Task<T> task) {
    while (!task.IsCompleted()) co_yield T();
    co_yield task.GetResult();
}

}  // namespace Global::Common::CoroutineAwaiter::Extensions

namespace Varnis {

inline auto operator co_await(const Process& process) {
    return Global::Common::CoroutineAwaiter::Extensions::GetAwaiter(process).operator co_await();
}

}  // namespace Varnis
