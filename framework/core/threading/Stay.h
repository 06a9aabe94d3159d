#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "framework/core/threading/Task.h"

namespace Varnis {

// A wait that Stay::Wait has begun. `co_await` gives the result of the task, or raises its failure.
template <class T>
struct StayWait {
    Task<> End;  // ends with the task, but never once the Stay has ended
    Task<T> Awaited;

    auto operator co_await() && {
        struct Awaiter : Detail::EndAwaiter {
            explicit Awaiter(StayWait wait) : EndAwaiter(wait.End.State().get()), Wait(std::move(wait)) {}
            T await_resume() {
                EndAwaiter::await_resume();
                return Detail::TaskAwaiter<T>(std::move(Wait.Awaited)).await_resume();
            }
            StayWait Wait;
        };
        return Awaiter(std::move(*this));
    }
    // For a wait within another one.
    static Task<T> ToTask(StayWait wait) { co_return co_await std::move(wait); }
};

// Waits that must not outlive something, such as the opening of a window, a round, or an attempt that was
// given up. When the Stay ends, coroutines that still wait by it never go on; they are destroyed. Main thread
// only.
//
//     const auto snap = co_await stay.Wait(module.GetSnap(id));
class Stay {
public:
    Stay() = default;
    ~Stay() { End(); }
    Stay(const Stay&) = delete;
    Stay& operator=(const Stay&) = delete;

    // Ends all waits that have begun. New ones can begin.
    void End() noexcept;

    // Waits for the task, with the same result or failure, until the Stay ends. If nobody can complete the
    // task any more, the waiting coroutine is destroyed as well.
    template <class T>
    StayWait<T> Wait(Task<T> task) {
        return {EndOf(task.State()), std::move(task)};
    }

private:
    using Source = TaskCompletionSource<>;
    using State = std::shared_ptr<Detail::TaskState>;
    class Place;

    // The end of a task of any type: the compiler would make all this anew for each type.
    Task<> EndOf(State task);
    static Task<> Bring(State task, Place place);

    std::vector<std::shared_ptr<Source>> waits_;
};

}  // namespace Varnis
