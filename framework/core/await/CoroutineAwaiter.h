#pragma once

#include <atomic>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "framework/core/threading/MainThread.h"
#include "framework/core/threading/Task.h"

namespace Global::Common::CoroutineAwaiter::Awaiter {

[[noreturn]] void FailDoneTest(bool isDone);

// A single wait, which the main thread will end. It can be used once; copies are the same wait.
template <class T = void>
class CoroutineAwaiter {
public:
    CoroutineAwaiter() : shared_(std::make_shared<Shared>()) {}

    bool IsCompleted() const { return shared_->task.IsCompleted(); }

    // Registers the function that runs on the main thread after the wait. A second one raises an Exception,
    // and so does one for a wait that is over. On other threads than the main one, where the wait may end at
    // any moment, a late function still runs.
    void OnCompleted(std::function<void()> continuation) const {
        if (Varnis::MainThread::IsCurrent() && IsCompleted()) FailDoneTest(true);
        if (shared_->hasContinuation.exchange(true)) {
            throw Varnis::Exception("Asert CoroutineAwaiter continuation is null!");
        }
        shared_->task.OnComplete([call = std::move(continuation)](const Varnis::Task<T>&) {
            if (Varnis::MainThread::IsCurrent()) {
                call();
            } else {
                Varnis::MainThread::Post(call);
            }
        });
    }

    // Complete(error), and for a wait with a result Complete(result, error). `error` is null when there is
    // none; otherwise the result is not used.
    template <class... Result>
    void Complete(Result&&... resultAndError) const {
        if (!TryComplete(std::forward<Result>(resultAndError)...)) FailDoneTest(true);
    }

    // Raises the error that ended the wait.
    T GetResult() const {
        if (!IsCompleted()) FailDoneTest(false);
        return shared_->task.GetResult();
    }

    // The awaiting coroutine continues on the main thread, on whichever thread it was before.
    auto operator co_await() const { return Varnis::Detail::TaskAwaiter<T>(shared_->task, true); }

    // As long as one of these exists, the wait can still end. After the last one is destroyed it never does,
    // and the waiting coroutine is destroyed.
    using Hope = Varnis::TaskCompletionSource<T>;
    Hope Keep() const { return Hope(shared_->task); }

private:
    struct Shared {
        const Varnis::Task<T> task = Varnis::Task<T>::Open();
        std::atomic<bool> hasContinuation{false};
    };

    bool TryComplete(std::exception_ptr error) const requires std::is_void_v<T> {
        return error ? Keep().TrySetException(std::move(error)) : Keep().TrySetResult();
    }
    template <class Result>
    bool TryComplete(Result&& result, std::exception_ptr error) const {
        return error ? Keep().TrySetException(std::move(error))
                     : Keep().TrySetResult(std::forward<Result>(result));
    }

    std::shared_ptr<Shared> shared_;
};

}  // namespace Global::Common::CoroutineAwaiter::Awaiter
