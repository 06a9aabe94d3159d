#pragma once

#include <chrono>
#include <cstdint>
#include <exception>
#include <functional>
#include <type_traits>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/threading/Task.h"
#include "framework/core/types/Convert.h"
#include "framework/core/types/Value.h"

// What callers do with tasks besides awaiting them. Failures are logged by the logger "Task".
namespace Varnis::TaskExt {

namespace Detail {

void LogFailure(const std::exception_ptr& failure);

// Takes the task's failure, if it has one, and logs it.
template <class T>
bool HasResult(const Task<T>& task) {
    if (const std::exception_ptr failure = task.Exception()) LogFailure(failure);
    return task.IsCompletedSuccessfully();
}

}  // namespace Detail

// For a task that nobody waits for. If it has failed already, the failure is logged. A failure, now or later,
// also reaches the process's failure handler, because nobody has taken it.
template <class T>
void NoWait(const Task<T>& task) {
    if (task.IsFaulted()) Detail::LogFailure(task.State()->Failure());
}

// Calls `callback` with the task when it has ended in any way: on the thread that completes it, or at once.
template <class T>
void OnComplete(const Task<T>& task, std::type_identity_t<std::function<void(const Task<T>&)>> callback) {
    task.OnComplete(std::move(callback));
}

// The task's result, or the type's default value as long as there is none. A failure is logged.
//
// GetResultAs<R> gives the result as an R. A boxed value is converted as Convert does; any other result must
// be an R, or InvalidCastException is raised.
template <class R = void, class T>
auto GetResultAs(const Task<T>& task) {
    using Result = std::conditional_t<std::is_void_v<R>, T, R>;
    if (!Detail::HasResult(task)) return Result();
    if constexpr (std::is_same_v<Result, T>) {
        return task.GetResult();
    } else if constexpr (std::is_same_v<T, Value>) {
        return ConvertTo<R>(task.GetResult());
    } else {
        return Value(task.GetResult()).template As<R>();
    }
}

// The result's text; null as long as there is no result. A failure is logged.
template <class T>
Text GetResultToString(const Task<T>& task) {
    if (!Detail::HasResult(task)) return nullptr;
    return Value(task.GetResult()).ToString();
}

// Ends the source's task as `task` has ended. False when the source's task had ended before.
template <class T>
bool TrySetCompletionFrom(const TaskCompletionSource<T>& source, const Task<T>& task) {
    if (task.IsCanceled()) return source.TrySetCanceled();
    try {
        if constexpr (std::is_void_v<T>) {
            task.GetResult();
            return source.TrySetResult();
        } else {
            return source.TrySetResult(task.GetResult());
        }
    } catch (...) {
        return source.TrySetException(std::current_exception());
    }
}

// Blocks until the task has ended; returns its result or raises its failure. InvalidOperationException when
// it could never end, as on the main thread for a task that goes on there.
template <class T>
T WaitForResult(const Task<T>& task) {
    task.State()->Wait({});
    return task.GetResult();
}

// Blocks as above, but raises TimeoutException when the task has not ended in time.
template <class T>
T WaitForResult(const Task<T>& task, std::int32_t millisecondsTimeout) {
    if (!task.State()->Wait(std::chrono::milliseconds(millisecondsTimeout))) throw TimeoutException();
    return task.GetResult();
}

// Calls `callback` once when the task has ended: with its result and null, or with a default value and the
// error, which is an OperationCanceledException for a cancelled task.
template <class T>
void ContinueWithCallback(const Task<T>& task,
                          std::type_identity_t<std::function<void(T, std::exception_ptr)>> callback) {
    task.OnComplete([callback = std::move(callback)](const Task<T>& ended) {
        T result{};
        std::exception_ptr failure;
        try {
            result = ended.GetResult();
        } catch (...) {
            failure = std::current_exception();
        }
        callback(std::move(result), std::move(failure));
    });
}

}  // namespace Varnis::TaskExt
