#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/threading/TaskState.h"

namespace Varnis {

template <class T = void>
class Task;
template <class T = void>
class TaskCompletionSource;

namespace Detail {
template <class T>
class TaskStateOf;
template <class T>
class TaskAwaiter;
template <class T>
class TaskPromise;
template <class T>
class TaskCallback;
}  // namespace Detail

// Receives failures that nobody has handled: the result of a failed task was never asked for, or a callback
// threw and has no caller to receive the error. The failure of a task is reported once, when the last handle
// of the task is destroyed, on the thread that does so. Without a handler, failures are logged.
void SetTaskFailureHandler(std::function<void(std::exception_ptr)> handler);
void ReportTaskFailure(std::exception_ptr failure) noexcept;

// Work that ends later, with a result or a failure. A coroutine that returns a Task starts at once and runs
// to its first real wait:
//
//     Task<std::string> LoadTitle() {
//         const Ref<Page> page = co_await Download("title");
//         co_return page->Title();
//     }
//
// A Task is a handle: copies name the same work.
//
// Awaiting a finished task goes on at once. Several coroutines may wait for one task; they go on in the order
// in which they began to wait, on the thread that completes the task. A wait that began on the main thread
// always ends there.
//
// A failure is raised again wherever the task is awaited or its result is taken. If that never happens, the
// failure reaches the process's failure handler. Cancelling shows as OperationCanceledException and is never
// reported.
//
// When every source that could complete a task is gone, the coroutines that wait for it never go on, and
// their memory is freed. So a coroutine must not keep the source of the task that it waits for: it would wait
// for itself.
//
// What a coroutine is given by reference, and what a lambda captures, can be gone after the first wait. Give
// it parameters by value, lambdas included: `[](Ref<Page> page) -> Task<> {...}(page)`.
template <class T>
class [[nodiscard]] Task {
public:
    using ResultType = T;
    using promise_type = Detail::TaskPromise<T>;

    // No task: every use but the comparison with null raises NullReferenceException.
    Task() = default;
    Task(std::nullptr_t) {}

    template <class... Given>
    static Task FromResult(Given&&... result) {
        TaskCompletionSource<T> source;
        source.SetResult(std::forward<Given>(result)...);
        return source.GetTask();
    }
    static Task FromException(std::exception_ptr failure) {
        TaskCompletionSource<T> source;
        source.SetException(std::move(failure));
        return source.GetTask();
    }

    // A task that nobody can complete yet; the first TaskCompletionSource made for it can.
    static Task Open() { return Task(std::make_shared<Detail::TaskStateOf<T>>()); }

    explicit operator bool() const noexcept { return state_ != nullptr; }

    bool IsCompleted() const { return State()->IsCompleted(); }
    bool IsCanceled() const { return IsCompleted() && state_->IsCanceled(); }
    bool IsFaulted() const { return IsCompleted() && state_->Failure() != nullptr; }
    bool IsCompletedSuccessfully() const {
        return IsCompleted() && !state_->IsCanceled() && !state_->Failure();
    }

    // Null when the task has not failed. A failure that this function returned counts as handled.
    std::exception_ptr Exception() const {
        if (!IsFaulted()) return nullptr;
        state_->MarkSeen();
        return state_->Failure();
    }

    // The result of a finished task. Raises its failure, OperationCanceledException for a cancelled one, and
    // InvalidOperationException for one that still runs.
    T GetResult() const {
        CheckOutcome();
        if constexpr (!std::is_void_v<T>) return *Result();
    }

    // Calls `callback` when the task has ended in any way, at once if it has; on the thread that completes
    // it.
    void OnComplete(std::function<void(const Task&)> callback) const;

    auto operator co_await() const& {
        State();
        return Detail::TaskAwaiter<T>(*this);
    }
    auto operator co_await() && {
        State();
        return Detail::TaskAwaiter<T>(std::move(*this));
    }

    friend bool operator==(const Task& a, const Task& b) noexcept { return a.state_ == b.state_; }

    // For code that builds waits of its own.
    const std::shared_ptr<Detail::TaskStateOf<T>>& State() const {
        if (state_ == nullptr) throw NullReferenceException();
        return state_;
    }

private:
    friend class TaskCompletionSource<T>;
    friend class Detail::TaskAwaiter<T>;
    explicit Task(std::shared_ptr<Detail::TaskStateOf<T>> state) : state_(std::move(state)) {}

    void CheckOutcome() const {
        if (!IsCompleted()) throw InvalidOperationException("The task has not ended yet.");
        if (state_->IsCanceled()) throw OperationCanceledException();
        if (state_->Failure() != nullptr) {
            state_->MarkSeen();
            std::rethrow_exception(state_->Failure());
        }
    }

    auto& Result() const { return state_->Result; }

    // Moves the result out when nobody else can ask for it.
    T TakeResult() && {
        CheckOutcome();
        if constexpr (!std::is_void_v<T>) {
            if constexpr (std::is_copy_constructible_v<T>) {
                if (state_.use_count() > 1) return *Result();
            }
            return std::move(*Result());
        }
    }

    std::shared_ptr<Detail::TaskStateOf<T>> state_;
};

// Completes a task by hand, from any thread. Copies serve the same task; the first completion counts. When
// the last copy is destroyed before that, the task never ends.
template <class T>
class TaskCompletionSource {
public:
    TaskCompletionSource() : TaskCompletionSource(Task<T>::Open()) {}
    // Another source for a task that exists already.
    explicit TaskCompletionSource(const Task<T>& task) : state_(task.State()) { Join(); }
    TaskCompletionSource(const TaskCompletionSource& other) noexcept : state_(other.state_) { Join(); }
    TaskCompletionSource(TaskCompletionSource&& other) noexcept : state_(std::move(other.state_)) {}
    TaskCompletionSource& operator=(TaskCompletionSource other) noexcept {
        state_.swap(other.state_);
        return *this;
    }
    ~TaskCompletionSource() {
        if (state_) state_->RemoveProducer();
    }

    Task<T> GetTask() const { return Task<T>(state_); }

    // False when the task was completed before.
    template <class... Given>
    bool TrySetResult(Given&&... result) const {
        static_assert(sizeof...(Given) == (std::is_void_v<T> ? 0 : 1),
                      "a task has one result, or none for void");
        if (!state_->TryClaim()) return false;
        if constexpr (!std::is_void_v<T>) {
            try {
                state_->Result.emplace(std::forward<Given>(result)...);
            } catch (...) {
                state_->StoreFailure(std::current_exception());
            }
        }
        Detail::TaskState::Finish(state_);
        return true;
    }
    bool TrySetException(std::exception_ptr failure) const {
        if (failure == nullptr) throw ArgumentNullException();
        if (!state_->TryClaim()) return false;
        state_->StoreFailure(std::move(failure));
        Detail::TaskState::Finish(state_);
        return true;
    }
    bool TrySetCanceled() const {
        if (!state_->TryClaim()) return false;
        state_->StoreCanceled();
        Detail::TaskState::Finish(state_);
        return true;
    }

    // Like the functions above, but a second completion raises InvalidOperationException.
    template <class... Given>
    void SetResult(Given&&... result) const {
        Require(TrySetResult(std::forward<Given>(result)...));
    }
    void SetException(std::exception_ptr failure) const { Require(TrySetException(std::move(failure))); }
    void SetCanceled() const { Require(TrySetCanceled()); }

private:
    void Join() const noexcept {
        if (state_) state_->AddProducer();
    }
    static void Require(bool completed) {
        if (!completed) throw InvalidOperationException("The task has ended already.");
    }

    std::shared_ptr<Detail::TaskStateOf<T>> state_;
};

namespace Detail {

template <class T>
class TaskStateOf final : public TaskState {
public:
    std::optional<T> Result;
};
template <>
class TaskStateOf<void> final : public TaskState {};

template <class T>
class TaskAwaiter final : public EndAwaiter {
public:
    // With `toMainThread` the wait ends on the main thread wherever it began.
    explicit TaskAwaiter(Task<T> task, bool toMainThread = false)
        : EndAwaiter(task.State().get(), toMainThread), task_(std::move(task)) {}

    T await_resume() {
        EndAwaiter::await_resume();
        return std::move(task_).TakeResult();
    }

private:
    Task<T> task_;
};

template <class T>
class TaskPromiseOf : public TaskPromiseBase {
public:
    TaskPromiseOf() { state_ = source_.GetTask().State(); }

    Task<T> get_return_object() const { return source_.GetTask(); }
    std::suspend_never initial_suspend() const noexcept { return {}; }

    // A coroutine that does not catch a cancellation is cancelled, too.
    void unhandled_exception() noexcept {
        try {
            throw;
        } catch (const OperationCanceledException&) {
            state_->StoreCanceled();
        } catch (...) {
            state_->StoreFailure(std::current_exception());
        }
    }

    // Destroys the coroutine before its waiters go on, so that its variables are gone by then.
    auto final_suspend() noexcept {
        struct End {
            TaskPromiseOf& Promise;
            bool await_ready() const noexcept { return false; }
            void await_suspend(std::coroutine_handle<> self) const noexcept {
                std::shared_ptr<TaskState> state = Promise.state_;
                state->TryClaim();
                self.destroy();
                TaskState::Finish(std::move(state));
            }
            void await_resume() const noexcept {}
        };
        return End{*this};
    }

private:
    const TaskCompletionSource<T> source_;
};

template <class T>
class TaskPromise : public TaskPromiseOf<T> {
public:
    template <class Given = T>
    void return_value(Given&& result) {
        static_cast<TaskStateOf<T>&>(this->State()).Result.emplace(std::forward<Given>(result));
    }
};
template <>
class TaskPromise<void> : public TaskPromiseOf<void> {
public:
    void return_void() const noexcept {}
};

template <class T>
class TaskCallback final : public TaskWaiter {
public:
    TaskCallback(Task<T> task, std::function<void(const Task<T>&)> callback)
        : task_(std::move(task)), callback_(std::move(callback)) {}

    void Run() noexcept override {
        const std::unique_ptr<TaskCallback> self(this);
        try {
            callback_(task_);
        } catch (...) {
            ReportTaskFailure(std::current_exception());
        }
    }
    void Drop() noexcept override { delete this; }

private:
    Task<T> task_;
    std::function<void(const Task<T>&)> callback_;
};

}  // namespace Detail

template <class T>
void Task<T>::OnComplete(std::function<void(const Task&)> callback) const {
    Detail::TaskState& state = *State();
    auto* const waiter = new Detail::TaskCallback<T>(*this, std::move(callback));
    if (!state.Add(waiter)) waiter->Run();
}

}  // namespace Varnis
