#pragma once

#include <chrono>
#include <coroutine>
#include <functional>
#include <type_traits>
#include <utility>

#include "framework/core/threading/Task.h"

namespace Varnis {

template <class T>
inline constexpr bool IsTask = false;
template <class T>
inline constexpr bool IsTask<Task<T>> = true;

namespace Detail {
template <class Result>
struct TaskOfResult {
    using Type = Task<std::decay_t<Result>>;
};
template <class T>
struct TaskOfResult<Task<T>> {
    using Type = Task<T>;
};
}  // namespace Detail

template <class Work, class... Input>
using ResultOf = std::invoke_result_t<Work&, Input...>;

// The task of some work: it ends with what the work returns, or, when that is a task, as that task ends.
template <class Work, class... Input>
using TaskOf = typename Detail::TaskOfResult<ResultOf<Work, Input...>>::Type;

// The threads that the whole process shares. New ones start when work waits for a thread, up to 32, so that
// work may also block for a while. Work starts in the order in which it falls due.
namespace ThreadPool {

// Runs `action` when the delay is over. An exception that it throws goes to the process's failure handler.
void Post(std::function<void()> action, std::chrono::milliseconds delay = {});

// Runs `tick` after the delay and then every `period`, one call at a time, until it returns false. A period
// below 1 ms makes it a single call. An exception that `tick` throws ends the calls.
void Repeat(std::function<bool()> tick, std::chrono::milliseconds delay, std::chrono::milliseconds period);

// co_await ThreadPool::Enter(): the rest of the coroutine runs on the thread pool, when the delay is over.
class Enter {
public:
    explicit Enter(std::chrono::milliseconds delay = {}) : delay_(delay) {}

    bool await_ready() const noexcept { return false; }
    void await_suspend(std::coroutine_handle<> waiting) const { Post(waiting, delay_); }
    void await_resume() const noexcept {}

private:
    std::chrono::milliseconds delay_;
};

// Ends when the delay is over.
inline Task<> Delay(std::chrono::milliseconds delay) {
    co_await Enter(delay);
}

// Calls work(state...) on the thread pool when the delay is over.
template <class Work, class... Input>
TaskOf<Work, Input...> RunAfter(std::chrono::milliseconds delay, Work work, Input... state) {
    co_await Enter(delay);
    if constexpr (IsTask<ResultOf<Work, Input...>>) {
        co_return co_await work(std::move(state)...);
    } else {
        co_return work(std::move(state)...);
    }
}

template <class Work, class... Input>
TaskOf<Work, Input...> Run(Work work, Input... state) {
    return RunAfter({}, std::move(work), std::move(state)...);
}

}  // namespace ThreadPool

}  // namespace Varnis
