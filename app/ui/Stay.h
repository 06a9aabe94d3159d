#pragma once

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "framework/core/threading/Task.h"

namespace Quen {

// Waits that cannot outlive something: the opening of a window, what a row shows. Whoever still waits when it
// ends never goes on, and what he held is given back.
//
//     const auto snap = co_await stay.Wait(module.GetSnap(id));
class Stay {
public:
    Stay() = default;
    ~Stay() { End(); }
    Stay(const Stay&) = delete;
    Stay& operator=(const Stay&) = delete;

    // All waits so far. Others can begin.
    void End() noexcept {
        // Those who are given back may begin something else.
        const auto ended = std::exchange(waits_, {});
    }

    // The same result, or the same failure, as long as this is there.
    template <class T>
    Varnis::Task<T> Wait(Varnis::Task<T> task) {
        if (task.IsCompleted()) return task;
        const auto end = std::make_shared<Varnis::TaskCompletionSource<T>>();
        waits_.push_back(end);
        static_cast<void>(Bring(this, std::move(task), std::weak_ptr(end)));
        return end->GetTask();
    }

private:
    // This is there as long as `waiting` is.
    template <class T>
    static Varnis::Task<> Bring(Stay* self, Varnis::Task<T> task,
                                std::weak_ptr<Varnis::TaskCompletionSource<T>> waiting) {
        try {
            static_cast<void>(co_await task);
        } catch (...) {
            // With nobody left to tell, it is one of the process's failures.
            if (waiting.expired()) throw;
        }
        const auto end = waiting.lock();
        if (!end) co_return;
        std::erase(self->waits_, end);
        if (task.IsCanceled())
            end->SetCanceled();
        else if (const std::exception_ptr failure = task.Exception())
            end->SetException(failure);
        else if constexpr (std::is_void_v<T>)
            end->SetResult();
        else
            end->SetResult(task.GetResult());
    }

    std::vector<std::shared_ptr<void>> waits_;
};

}  // namespace Quen
